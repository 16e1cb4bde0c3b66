/** The choices by which this area's lists are narrowed. Each shows its own name until something is chosen. */
import type { RequestOptions } from '@/app/services/backends'
import { asOptions, filterLevel } from '@/app/services/levels'
import { units } from '@/app/services/lookups'
import { riskLevels, TicketStates, TicketTypes, workVoltages } from './api'

export const unit = (method: RequestOptions['method']) =>
  filterLevel('运维单位', () => units('name', { method }))
export const risk = (method: RequestOptions['method']) =>
  filterLevel('风险等级', () => riskLevels({ method }))

/** The service also lists a voltage without a name. */
export const anyVoltage = filterLevel('电压等级', workVoltages)
export const namedVoltage = filterLevel('电压等级', async () =>
  (await workVoltages()).filter(({ value }) => value),
)

export const ticketType = filterLevel('票种', () => asOptions(...TicketTypes))
export const ticketState = filterLevel('票状态', () => asOptions(...TicketStates))
