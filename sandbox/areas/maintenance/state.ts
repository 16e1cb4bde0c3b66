/** Maintenance projects with their items and day plans, and the acceptances that follow them. */
import { dayText, leaderOf, lazyState, picker, random, timeText } from '../../kit'
import { province, type Line, type Person, type Unit } from '../../province'

export interface DayPlan {
  id: string
  date: string
  /** The day's work was confirmed. */
  done: boolean
  photos: { fileId: string; key: string }[]
}

/** A tower, or a section of conductor or ground wire, that a project builds, keeps or removes */
export interface Item {
  /** The service counts its items, and sends these ids as numbers. */
  id: number
  line: Line
  /** A key of `deviceNames` */
  device: string
  operation: string
  /** "#017", "#017-#019" */
  where: string
  lng: number
  lat: number
  procedures: string[]
  completed: boolean
  days: DayPlan[]
}

export interface Project {
  id: string
  name: string
  unit: Unit
  /** Values of the dictionaries, and the id of a builder */
  type: string
  cross: string
  supervisor: string
  builder: string
  funding: string
  creator: Person
  created: string
  items: Item[]
  workIds: string[]
}

export const projectTypes = ['技改', '大修', '迁改', '抢修']
export const supervisors = ['省电力工程监理公司', '中岚工程咨询公司', '江源建设监理公司']
export const funders = ['Halvex公司', 'Narvex公司', '其他单位']
export const builders = ['送变电一分公司', '送变电二分公司', '带电作业分公司', '应急抢修中心'].map(
  (name, index) => ({ id: `SBD${index + 1}`, name }),
)

export const deviceNames: Record<string, string> = { 1: '杆塔', 2: '导线段', 3: '地线段' }

const stringing = ['跨越架搭设', '张力放线', '紧线', '附件安装']
const unstringing = ['附件拆除', '松线', '旧线回收']
/** By device and operation. A tower that is kept is "现有" here, and "已有" in its item. */
export const procedures: Record<string, string[] | undefined> = {
  '1新建': ['线路复测', '基坑开挖', '基础浇筑', '铁塔组立', '接地敷设'],
  '1现有': ['塔材补强', '绝缘子更换', '防腐处理'],
  '1拆除': ['铁塔拆除', '基础破除', '场地恢复'],
  '2新建': stringing,
  '2拆除': unstringing,
  '3新建': [...stringing, '光缆熔接'],
  '3拆除': unstringing,
}

export const nameOf = ({ line, where, operation, device }: Item) =>
  `${line.name}${where} ${operation}${deviceNames[device]}`

export const datesOf = ({ items }: Project) =>
  items.flatMap(({ days }) => days.map(({ date }) => date)).sort()

export const progressNames: Record<string, string> = { 1: '未开工', 2: '进行中', 3: '已完成', 4: '未完成' }

/** Work has started with the first photo or confirmed day, and is behind once its last planned day has passed. */
export function progressOf(project: Project) {
  const { items } = project
  if (items.length && items.every(({ completed }) => completed)) return '3'
  if (!items.some(({ days }) => days.some(({ done, photos }) => done || photos.length))) return '1'
  return datesOf(project).at(-1)! < dayText() ? '4' : '2'
}

type Job = [name: string, type: string, items: [device: string, operation: string][]]
// prettier-ignore
const jobs: Job[] = [
  ['杆塔升高改造', '1', [['1', '新建'], ['1', '拆除'], ['2', '新建'], ['3', '新建'], ['1', '已有']]],
  ['导地线更换', '2', [['2', '拆除'], ['2', '新建'], ['3', '拆除'], ['3', '新建']]],
  ['跨高速区段迁改', '3', [['1', '新建'], ['1', '新建'], ['2', '新建'], ['2', '拆除'], ['1', '拆除']]],
  ['倒塔抢修', '4', [['1', '拆除'], ['1', '新建'], ['2', '新建']]],
]

/** When a project's first item is worked on, in days from today, and whether its last is left undone */
const schedules: [start: number, stalls?: boolean][] = [[-3], [-2], [2], [-24], [-16, true], [-40]]

function itemsOf(id: string, line: Line, first: number, [, , kinds]: Job, schedule: number) {
  const [start, stalls] = schedules[schedule]
  return kinds.map(([device, operation], index): Item => {
    const [tower, end] = [line.towers[first + (index % 2)], line.towers[first + 2]]
    const open = index === kinds.length - 1 && (start > -10 || stalls)
    const offsets = open ? [] : [start + index * 2, start + index * 2 + 1]
    return {
      id: Number(id.slice(2)) * 100 + index + 1,
      line,
      device,
      operation,
      lng: tower.lng,
      lat: tower.lat,
      where: device === '1' ? tower.number : `${line.towers[first].number}-${end.number}`,
      procedures: procedures[device + operation.replace('已有', '现有')]!,
      completed: !open && offsets[1] < 0,
      days: offsets.map((offset, nth) => {
        const plan = `${id}-${index + 1}-${nth + 1}`
        const photos = (offset < 0 ? [1, 2] : []).map((n) => ({
          fileId: `F${plan}-${n}`,
          key: `site/${plan}-${n}.jpg`,
        }))
        return { id: plan, date: dayText(offset, new Date().setHours(12)), done: offset < 0, photos }
      }),
    }
  })
}

/** Six for each city company, newest first; the first of each is at work today. */
function demoProjects() {
  const rng = random('maintenance projects')
  const pick = picker(rng)
  return schedules.flatMap(([start], schedule) =>
    province.cities.map((unit, city): Project => {
      const id = `GC${city + 1}${schedule + 1}`
      const line = pick(province.lines.filter((one) => one.city === unit))
      const job = jobs[schedule % jobs.length]
      const [name, type] = job
      return {
        id,
        name: `${line.fullName}${name}工程`,
        unit,
        type,
        cross: type === '3' ? '1' : '0',
        supervisor: String(1 + (schedule % supervisors.length)),
        builder: pick(builders).id,
        funding: { 1: funders[city % 2], 3: '省高速公路集团' }[type] ?? unit.name,
        creator: province.people.find((one) => one.city === unit && one.role === 'DSGSSDLD')!,
        created: `${dayText(start - 12)} 09:${20 + schedule * 6}:00`,
        items: itemsOf(id, line, Math.floor(rng() * (line.towers.length - 3)), job, schedule),
        workIds: [],
      }
    }),
  )
}

export const projectsOf = lazyState(demoProjects)

// --- Acceptance ----------------------------------------------------------------------------------------------------

export const rectificationTexts = [
  'tower_section',
  'gb_longitude',
  'gb_latitude',
  'position',
  'content',
  'remarks',
  'construction_unit',
  'opinions',
] as const

export interface Rectification {
  id: string
  texts: Record<(typeof rectificationTexts)[number], string>
  photos: string[]
  reported: { by: string; at: string }
  closed?: { by: string; at: string }
}

export interface Acceptance {
  id: string
  name: string
  remarks: string
  unit: Unit | null
  created: string
  /** How often it was passed or failed */
  times: number
  passed: boolean
  items: Rectification[]
}

const findings = [
  ['塔脚保护帽开裂，地脚螺栓外露', '凿除后重新浇筑保护帽'],
  ['中相防振锤安装距离偏差超标', '按设计图纸调整安装位置'],
  ['接地引下线与塔身连接螺栓缺少防松垫片', '补装垫片并复测接地电阻'],
]

/** One for each of the first projects that is finished or behind; those finished long ago have passed. */
export const acceptancesOf = lazyState(() =>
  demoProjects()
    .filter((project) => ['3', '4'].includes(progressOf(project)))
    .map((project): Acceptance => {
      const ended = new Date(`${datesOf(project).at(-1)}T10:00:00`).getTime()
      const passed = timeText(25, ended) < timeText()
      const by = leaderOf(project.items[0].line).name
      return {
        id: `YS${project.id}`,
        name: project.name,
        unit: project.unit,
        passed,
        times: Number(passed),
        remarks: progressOf(project) === '3' ? '竣工验收' : '中间验收',
        created: timeText(1, ended),
        items: findings.map(([content, opinions], index) => {
          const { line, where, lng, lat } = project.items[index]
          return {
            id: `ZG${project.id}-${index + 1}`,
            texts: {
              tower_section: line.name + where,
              gb_longitude: String(lng),
              gb_latitude: String(lat),
              position: `${line.county.place}境内`,
              content,
              opinions,
              remarks: '',
              construction_unit: builders.find(({ id }) => id === project.builder)!.name,
            },
            photos: [`acceptance/${project.id}-${index + 1}.jpg`],
            reported: { by, at: timeText(2, ended) },
            closed: passed || index === 2 ? { by, at: timeText(4, ended) } : undefined,
          }
        }),
      }
    }),
)
