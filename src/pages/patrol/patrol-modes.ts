/**
 * The ways to start a patrol. All end in the same form; what it was opened with decides what is preset, what may be
 * chosen, and which plan or task the patrol belongs to.
 */
import type { PickItem } from '@/app/services/levels'
import { recordIn } from '@/app/services/bean'
import { useOpened } from '@/app/services/visit'
import type { Place, PlaceLevel, Row } from './api'

interface PatrolStart {
  title: string
  place: Partial<Place>
  /** What cannot be chosen here */
  locked: PlaceLevel[]
  /** What a tap on a nearby tower sets */
  nearby?: 'place' | 'tower'
  planId: string
  taskId: string
  /** Read-only rows that describe the task */
  notes?: [label: string, value: unknown][]
}

const item = (text: unknown, value: unknown, more: object = {}): PickItem | undefined =>
  value ? { text: String(text ?? ''), value: String(value), ...more } : undefined

const defaults = { locked: [], planId: '', taskId: '' }

const taskTitles: Record<string, string> = { 2: '故障巡视', 3: '定期巡视', 4: '特殊巡视' }

export function usePatrolStart(): PatrolStart {
  const { query, record } = useOpened<Row>()
  const title = '快速巡视'

  if (query.threespan) {
    const row = recordIn<Row>(query.threespan) ?? {}
    return {
      ...defaults,
      title,
      place: {
        voltage: item(row.voltage_name, row.voltage_code),
        line: item(row.line, row.line_id),
        tower: item(row.start_tower, row.start_running_tower_id),
      },
      nearby: 'place',
    }
  }

  const entryType = String(query.entryType ?? '')
  if (entryType === '1') {
    const plan = recordIn<Row>(query.bean) ?? {}
    return {
      ...defaults,
      title: '保电巡视',
      place: {
        voltage: item(plan.voltageGradeName, plan.voltageGrade),
        line: item(plan.lineName, plan.lineId),
      },
      locked: ['voltage', 'line'],
      nearby: 'tower',
      planId: String(plan.id ?? ''),
      notes: [
        ['保电等级：', plan.powerGradeName || '无'],
        ['保电方案：', plan.tourContent],
      ],
    }
  }
  if (entryType in taskTitles) {
    const task = recordIn<Row>(query.bean) ?? {}
    return {
      ...defaults,
      title: taskTitles[entryType],
      place: {
        voltage: item(task.voltageName, task.dydj),
        line: item(task.lineName, task.lineId),
        tower: item(task.towerName, task.towerId, { lng: task.lng ?? '', lat: task.lat ?? '' }),
      },
      locked: ['voltage', 'line', 'tower'],
      planId: String(task.plan_id ?? ''),
      taskId: String(task.id ?? ''),
      notes: [
        ['巡视周期：', `${task.startTime ?? ''}--${task.endTime ?? ''}`],
        ['巡视内容：', task.tourContent],
      ],
    }
  }

  if (String(query.type) === '0') {
    const tower = record ?? {}
    return {
      ...defaults,
      title,
      place: {
        voltage: item(tower.dydjmc, tower.dydj),
        line: item(tower.xlmc, tower.ssxl),
        tower: item(tower.gtbh, tower.obj_ID),
      },
    }
  }
  // A tower's marker on the map names its tower, which is chosen here all the same.
  return { ...defaults, title, place: {}, nearby: 'place' }
}
