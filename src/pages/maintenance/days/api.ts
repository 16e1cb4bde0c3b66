/** The maintenance service's day plans, each one item of a project on one day, and the work done on them. */
import { overhaul, refuses } from '@/app/services/backends'
import { listOf, Refusal, type Answer, type Text } from '@/app/services/http'
import { fetchProjectPage, timesOf, type Code, type AppliedFilter } from '../projects/api'

export interface ProjectProgressRow {
  id: string
  engineerName?: Text
  ywdwName?: Text
  engineerTypeDesc?: Text
  constructionUnitName?: Text
  createUserName?: Text
  createTime?: Text
  /** Its procedures: all, those finished, and the others */
  stagedOperation?: Text
  finishedStagedOperation?: Text
  unfinishedStagedOperation?: Text
}

export function progressPage(pageNo: number, filter: AppliedFilter) {
  const [startDate, endDate] = timesOf(filter.days)
  return fetchProjectPage<ProjectProgressRow>('overhaul/page', pageNo, filter, { startDate, endDate })
}

/** Whether a flag, which comes as a number or as a text, has this value */
export const is = (flag: Code | undefined, value: 0 | 1) => String(flag) === String(value)

/** Sent back as it came */
type Id = string | number

// --- Arranging

/** An item or a day plan, under its own id */
export interface Card {
  id: Id
  name?: Text
}

export interface Board {
  pools: { arranged: Card[]; unarranged: Card[] }
  dates: { date: string; plans: Card[] }[]
}

export async function readBoard(engineerId: string): Promise<Board> {
  const multipart = { engineerId }
  const [items, dates] = await Promise.all([
    overhaul.rows<{ contentId: Id; name?: Text; arranged?: Code }>('dayplan/engineerContentCard', {
      multipart,
    }),
    overhaul.rows<{ date: string; plans?: unknown }>('dayplan/engineerContentCardForDate', { multipart }),
  ])
  const pool = (unarrangedOnly: boolean) =>
    items
      .filter(({ arranged }) => is(arranged, 0) === unarrangedOnly)
      .map(({ contentId, name }) => ({ id: contentId, name }))
  return {
    pools: { arranged: pool(false), unarranged: pool(true) },
    dates: dates.map(({ date, plans }) => ({ date, plans: listOf<Card>(plans) })),
  }
}

/** Returns the id of a new day plan, which the client generates: 32 characters from "0" to "v". */
export const randomWord = () =>
  Array.from({ length: 32 }, () => Math.floor(32 * Math.random()).toString(32)).join('')

export const saveDayPlan = (engineerContentId: Id, id: Id, workDate: string) =>
  overhaul.send('dayplan/saveDayPlan', { json: [{ engineerContentId, id, workDate }] })

export const deleteDayPlan = (planId: Id) => overhaul.send('dayplan/deleteDayPlan', { multipart: { planId } })

// --- The calendar

interface PlanDay {
  date?: Text
  dayPlans?: { name?: Text; arranged?: Code }[] | null
}
type PlanCounts = Partial<Record<'counts' | 'arranged' | 'unarranged', Code>>

export async function findAllDaysAndPlans(engineerId: string, date: string) {
  const answer: (Answer<PlanDay[]> & { data1?: PlanCounts | null }) | null = await overhaul.ask<PlanDay[]>(
    'dayplan/findAllDaysAndPlans',
    { multipart: { engineerId, date } },
  )
  if (refuses(answer)) throw new Refusal(answer?.msg)
  return { days: listOf(answer?.data), counts: answer?.data1 }
}

// --- On site

export interface DayPlanCard {
  dayPlanId: string
  engineerContentId: Id
  workContent?: Text
  dayPlanWorkDate?: Text
  /** 1 once the day's work is confirmed, and once the whole item is finished */
  intradayCompleted?: Code
  completed?: Code
  /** The keys of its photos */
  imgUrlList?: string[] | null
}

export async function dayPlanPage(engineerId: string, month: string) {
  const days = await overhaul.rows<{ dayPlanCardList?: unknown }>('overhaul/dayPlanPage', {
    query: { engineerId, month },
  })
  return days.flatMap(({ dayPlanCardList }) => listOf<DayPlanCard>(dayPlanCardList))
}

export const photosOf = ({ imgUrlList }: DayPlanCard) =>
  listOf<string>(imgUrlList).map((key) => ({ key, isOss: 0 }))

export const completeTheDayPlan = ({ dayPlanId }: DayPlanCard) =>
  overhaul.send('overhaul/completeTheDayPlan', { multipart: { dayPlanId } })

export const completeEngineerContent = ({ engineerContentId: id }: DayPlanCard) =>
  overhaul.send('overhaul/completeEngineerContent', { multipart: { id } })

type ContentLocation = Partial<Record<'ssxlmc' | 'sbmc', Text> & Record<'latitude' | 'longitude', Code>>

export const getEngineerContentLocation = ({ engineerContentId }: DayPlanCard) =>
  overhaul.read<ContentLocation>('overhaul/getEngineerContentLocation', { query: { engineerContentId } })

export async function uploadImgList(dayPlanId: string, key: string) {
  const answer = await overhaul.send('overhaul/uploadImgList', { json: { dayPlanId, imgList: [key] } })
  if (refuses(answer)) throw new Refusal(answer?.msg)
}

/** A photo is deleted by an id that only the list of its item's photos of that day has. */
export async function deletePhoto(card: DayPlanCard, key: string) {
  const { dayPlanWorkDate: date, engineerContentId } = card
  const entries = await overhaul.rows<{ fileId?: Code; imgUrl?: Text }>('overhaul/engineerContentImgList', {
    json: { startDate: date, endDate: date, engineerContentId },
  })
  const fileId = entries.find(({ imgUrl }) => imgUrl === key)?.fileId
  if (!fileId) throw new Refusal('未找到该照片，请刷新后重试')
  return overhaul.send('overhaul/deleteDayPlanImgByFileId', { multipart: { fileId } })
}
