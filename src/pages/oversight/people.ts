/** How a patroller is drawn and named on the board, in its list and in the replay. */
import { patrollerPins } from '@/components/position/grid-on-map'
import type { Icon } from '@/map'
import type { PersonPositionRow } from './api'

/** Its middle stands on the position. */
const disc = (kind: number): Icon => ({ ...patrollerPins([30, 30])[kind], offset: [-15, -15] })

export const teamKinds = [
  { name: '专业', roles: ['ZYBZ', 'ZYBY'], icon: disc(3) },
  { name: '属地', roles: ['SDBZ', 'SDBY'], icon: disc(4) },
  { name: '群众', roles: ['QZBZ', 'QZBY'], icon: disc(5) },
]

/** None for somebody who is in no patrol team */
export const iconOf = ({ enname }: PersonPositionRow): Icon | undefined =>
  teamKinds.find(({ roles }) => roles.includes(enname ?? ''))?.icon

export const fullName = ({ user_name, company_name, dept_name }: PersonPositionRow) =>
  `${user_name ?? ''}(${company_name ?? ''}-${dept_name ?? ''})`

/** What the board hands to its list */
export interface People {
  onLine: PersonPositionRow[]
  offLine: PersonPositionRow[]
}
