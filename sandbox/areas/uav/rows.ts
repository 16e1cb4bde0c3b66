/** What the drone service's endpoints share. */
import type { Line, Person } from '../../province/types'

export const typeNames: Record<string, string> = { 1: '周期', 2: '临时', 3: '故障' }

/** Plans and tasks are audited and deleted by the leaders. */
export const mayAudit = ({ role }: Person) => ['SGSLD', 'DSGSLD', 'DSGSSDLD', 'DSGSSDZZ'].includes(role)

/** Whether a line matches a unit, a voltage and a line id; an empty one matches everything. */
export const matches = (line: Line, unit: unknown, voltage: unknown, lineId: unknown) =>
  (!unit || line.city.id === unit) &&
  (!voltage || line.voltage.code === voltage) &&
  (!lineId || line.id === lineId)

/** The entry of a dictionary by its code */
export const named = (entries: string[], code: string): string | undefined => entries[Number(code) - 1]
