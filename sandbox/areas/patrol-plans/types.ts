import type { Line, Person, Tower } from '../../province/types'
import type { Patrol } from '../patrol/types'

/** "1" periodic, "2" special, "3" fault, "4" power protection */
export type PlanType = '1' | '2' | '3' | '4'
/** Whose work it is: "1" the professional teams', "2" the volunteers', "3" the territorial teams' */
export type TaskType = '1' | '2' | '3'

/** A patrol plan: one line, a period, and a task for each tower to be patrolled. */
export interface Plan {
  id: string
  planType: PlanType
  taskType: TaskType
  line: Line
  content: string
  /** First and last day, "YYYY-MM-DD" */
  start: string
  end: string
  /** Of power protection: a code of the dictionary "821" */
  powerGrade?: string
  /** Ended by hand */
  closed?: boolean
  tasks: Task[]
}

export interface Task {
  id: string
  plan: Plan
  tower: Tower
  /** null while the task is unassigned */
  person: Person | null
  /** The patrol that finished it */
  patrol: Patrol | null
}
