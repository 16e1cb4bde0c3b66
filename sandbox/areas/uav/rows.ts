/** What the drone service's answers share. */
import type { Line, Person } from '../../province/types'

export const typeNames: Record<string, string> = { 1: '周期', 2: '特巡', 3: '故障' }

/** Plans and tasks are audited and deleted by the leaders. */
export const audits = ({ role }: Person) => ['SGSLD', 'DSGSLD', 'DSGSSDLD', 'DSGSSDZZ'].includes(role)

/** Whether a line is of a unit and a voltage, and that very line, each where one is asked for */
export const matches = (line: Line, unit: unknown, voltage: unknown, lineId: unknown) =>
  (!unit || line.city.id === unit) &&
  (!voltage || line.voltage.code === voltage) &&
  (!lineId || line.id === lineId)

/** The entry of a dictionary by its code */
export const named = (entries: string[], code: string): string | undefined => entries[Number(code) - 1]
