/** The choices by which this area's lists are narrowed. Each shows its own name until something is chosen. */
import type { RequestOptions } from '@/app/services/backends'
import { asOptions, type Level } from '@/app/services/levels'
import { units } from '@/app/services/lookups'
import { riskLevels, TicketStates, TicketTypes, workVoltages } from './api'

export const level = <K extends string = never>(label: string, load: Level<K>['load']): Level<K> => ({
  label,
  all: label,
  clears: [],
  load,
})

export const unit = (method: RequestOptions['method']) => level('运维单位', () => units('name', { method }))
export const risk = (method: RequestOptions['method']) => level('风险等级', () => riskLevels({ method }))

/** The service also lists a voltage without a name. */
export const anyVoltage = level('电压等级', workVoltages)
export const namedVoltage = level('电压等级', async () => (await workVoltages()).filter(({ value }) => value))

export const ticketType = level('票种', () => asOptions(...TicketTypes))
export const ticketState = level('票状态', () => asOptions(...TicketStates))
