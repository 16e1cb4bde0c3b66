/** Who may do what with a hidden danger. */
import { inUserCompany } from '../../kit'
import type { Person } from '../../province/types'
import { lineOfDanger } from './state'
import type { Danger } from './types'

export type Right = (user: Person, danger: Danger) => boolean

/**
 * Compares the team objects themselves, so both sides must come from the same province data.
 */
const inTeam = (user: Person, danger: Danger) => user.team === lineOfDanger(danger).team

export const anybody: Right = () => true
export const mayAudit: Right = (user, danger) =>
  ['DSGSSDLD', 'DSGSSDZZ'].includes(user.role) && inUserCompany(user, lineOfDanger(danger))
/**
 * The role ZYBZ counts only in the team of the danger's first line.
 */
export const mayReview: Right = (user, danger) =>
  mayAudit(user, danger) || (user.role === 'ZYBZ' && inTeam(user, danger))
export const mayControl: Right = (user, danger) => mayAudit(user, danger) || inTeam(user, danger)
/**
 * Also admits members of other teams, except those with the role ZYBZ.
 */
export const mayFollowUp: Right = (user, danger) =>
  mayControl(user, danger) || (Boolean(user.team) && user.role !== 'ZYBZ')
export const mayDeletePhotos: Right = ({ role }) => role !== 'SGSLD' && role !== 'DSGSLD'
