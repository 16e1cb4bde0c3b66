/** Who may do what with a hidden danger. */
import { within } from '../../kit'
import type { Person } from '../../province/types'
import { lineOfDanger } from './state'
import type { Danger } from './types'

export type Right = (user: Person, danger: Danger) => boolean

const inTeam = (user: Person, danger: Danger) => user.team === lineOfDanger(danger).team

export const anybody: Right = () => true
export const audits: Right = (user, danger) =>
  ['DSGSSDLD', 'DSGSSDZZ'].includes(user.role) && within(user, lineOfDanger(danger))
export const reviews: Right = (user, danger) =>
  audits(user, danger) || (user.role === 'ZYBZ' && inTeam(user, danger))
export const controls: Right = (user, danger) => audits(user, danger) || inTeam(user, danger)
export const follows: Right = (user, danger) =>
  controls(user, danger) || (Boolean(user.team) && user.role !== 'ZYBZ')
export const deletesPhotos: Right = ({ role }) => role !== 'SGSLD' && role !== 'DSGSLD'
