/**
 * The patrol plans that the stand-in begins with: for every line its periodic patrol, and here and there special, fault
 * and power-protection patrols, past, running and to come. Their dates are relative to today.
 */
import { dayText, picker } from '../../kit'
import { province } from '../../province'
import { once } from '../../province/once'
import { random } from '../../province/random'
import type { Line, Person, RoleCode, Tower } from '../../province/types'
import type { Plan, PlanType, Task, TaskType } from './types'

const patrollers: Record<TaskType, RoleCode[]> = {
  1: ['ZYBZ', 'ZYBY'],
  2: ['QZBZ', 'QZBY'],
  3: ['SDBZ', 'SDBY'],
}

/** The people by county or team and kind of work */
const staff = once(() => {
  const found = new Map<string, Person[]>()
  for (const person of province.people) {
    const kind = (Object.keys(patrollers) as TaskType[]).find((type) =>
      patrollers[type].includes(person.role),
    )
    if (!kind) continue
    const key = kind === '1' ? person.team!.id : kind + person.county!.id
    found.set(key, [...(found.get(key) ?? []), person])
  }
  return found
})

/** Who patrols a plan: the line's own team, or its county's volunteers or territorial team */
export const staffOf = ({ line, taskType }: Pick<Plan, 'line' | 'taskType'>) =>
  staff().get(taskType === '1' ? line.team.id : taskType + line.county.id) ?? []

const special = [
  '大风后特巡：检查导地线风偏、金具磨损及通道内异物',
  '防山火特巡：清查通道内易燃物、坟头和秸秆焚烧点',
  '防外力破坏特巡：核对施工点、吊车作业和警示标识',
  '迎峰度夏特巡：测量交叉跨越，检查接头温度',
  '汛期特巡：检查杆塔基础、护坡和排水沟',
]
const faults = [
  'C相故障跳闸，重合成功，查找故障点',
  'A相接地故障，重合不成功，逐塔登检绝缘子',
  '雷击跳闸，检查绝缘子闪络痕迹和接地装置',
]
const protections = [
  '高考保电：考试期间每日两次特巡，重点杆塔定点看护',
  '重要会议保电：全线不间断巡视',
  '赛事保电：赛前全线巡视一次',
]

/** A few sets of photos, shared by the patrols: a sign-in and two check items */
const photos = Array.from({ length: 5 }, (_, set) =>
  ['签到', '杆塔全貌', '绝缘子'].map((typeItem, index) => ({
    picType: index ? '2' : '1',
    fliePath: `patrol/plan-${set}-${index}`,
    typeItem,
  })),
)

/** A time of the working day */
const clockOf = (rng: () => number) =>
  [8 + rng() * 9, rng() * 60, rng() * 60].map((part) => String(Math.floor(part)).padStart(2, '0')).join(':')

/** Some lines have been left waiting for weeks; none of the city whose people have accounts. */
export const isBehind = (line: Line) =>
  line.city !== province.cities[0] && random(`behind ${line.id}`)() < 0.3

export function demoPlans(): Plan[] {
  const plans: Plan[] = []
  const days = new Map<number, string>()
  const dayAt = (offset: number) => days.get(offset) ?? days.set(offset, dayText(offset)).get(offset)!

  interface Work {
    planType: PlanType
    taskType?: TaskType
    content: string
    /** First and last day, from today */
    days: [from: number, to: number]
    towers: Tower[]
    powerGrade?: string
    /** How much is patrolled already, and how much of the rest has somebody to do it */
    patrolled: number
    assigned: number
  }

  function add(line: Line, work: Work) {
    const { planType, taskType = '1', content, towers, powerGrade, assigned } = work
    const [from, to] = work.days
    const patrolled = isBehind(line) && to >= 0 ? 0 : work.patrolled
    const id = `plan-${line.id}-${plans.length}`
    const plan: Plan = {
      id,
      planType,
      taskType,
      line,
      content,
      start: dayAt(from),
      end: dayAt(to),
      powerGrade,
      tasks: [],
    }
    const people = staffOf(plan)
    const rng = random(id)
    const last = Math.min(to, -1)
    const address = `${line.city.place}市${line.county.place}`
    towers.forEach((tower, index) => {
      const person = people[index % people.length]
      const share = index / towers.length
      const done = share < patrolled
      const task: Task = {
        id: `${id}-${tower.number.slice(1)}`,
        plan,
        tower,
        person: done || share < patrolled + (1 - patrolled) * assigned ? person : null,
        patrol: null,
      }
      plan.tasks.push(task)
      if (!done) return
      task.patrol = {
        id: `record-${task.id}`,
        person,
        tower,
        kind: planType,
        planId: id,
        taskId: planType === '4' ? '' : task.id,
        signInTime: `${dayAt(Math.min(last, from + Math.floor(share * (last - from + 1))))} ${clockOf(rng)}`,
        distance: 12 + (tower.index % 30),
        lng: String(tower.lng),
        lat: String(tower.lat),
        address,
        content: '杆塔本体及通道无异常。',
        photos: photos[index % photos.length],
        defectIds: [],
        dangerIds: [],
      }
    })
    plans.push(plan)
  }

  for (const line of province.lines) {
    const rng = random(line.id)
    const pick = picker(rng)
    const section = (length: number) => {
      const from = Math.floor(rng() * Math.max(1, line.towers.length - length))
      return line.towers.slice(from, from + length)
    }
    const content = '检查杆塔本体、基础、绝缘子、金具、导地线及通道环境'
    const towers = section(30)
    add(line, { planType: '1', content, days: [-11, 18], towers, patrolled: 0.25, assigned: 0.7 })
    add(line, {
      planType: '1',
      content,
      days: [19, 48],
      towers: section(10),
      patrolled: 0,
      assigned: pick([0, 1]),
    })
    add(line, {
      planType: '1',
      content,
      days: isBehind(line) ? [-71, -42] : [-41, -12],
      towers: section(8),
      patrolled: 1,
      assigned: 0,
    })

    const taskType = pick<TaskType>(['1', '1', '2', '3'])
    add(line, {
      planType: '2',
      taskType,
      content: pick(special),
      days: [-2, 5],
      towers: section(9),
      patrolled: 0.2,
      assigned: 0.5,
    })
    if (rng() < 0.5)
      add(line, {
        planType: '2',
        taskType: '1',
        content: pick(special),
        days: [3, 9],
        towers: section(7),
        patrolled: 0,
        assigned: 0,
      })
    if (rng() < 0.6)
      add(line, {
        planType: '3',
        content: pick(faults),
        days: [-1, 1],
        towers: section(9),
        patrolled: 0.3,
        assigned: 0.5,
      })
    if (rng() < 0.6)
      add(line, {
        planType: '4',
        content: pick(protections),
        days: [-1, 3],
        towers: section(8),
        powerGrade: pick(['1', '2', '3', '4']),
        patrolled: 0.25,
        assigned: 1,
      })
  }
  return plans
}
