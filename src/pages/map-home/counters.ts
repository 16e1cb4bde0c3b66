/**
 * The three badges over the map. They load in the background, so a count that fails shows no error and keeps its last
 * value.
 */
import { computed, reactive, ref } from 'vue'
import { currentUser } from '@/app/services/user'
import { useReading } from '@/components/loading/reading'
import {
  countAlarms,
  countFaultTrips,
  countUavDefects,
  disasterAlarms,
  feedback,
  warningReports,
} from './api'

/** Today's disasters that are unhandled or have shown a danger */
async function countDisasters() {
  const rows = [...(await disasterAlarms('9')), ...(await disasterAlarms('10'))]
  return rows.filter(({ statusDesc }) => statusDesc === '未处理' || statusDesc === '有隐患').length
}

/** Alarm feedback that the user still owes */
async function countFeedback() {
  const rows = await feedback(currentUser()?.sysEmp?.id ?? '')
  return rows.filter(({ dealDesc }) => dealDesc === '未处理').length
}

/** Warning reports of the last days that the user has not read */
async function countReports() {
  const rows = await warningReports()
  return rows.filter(({ fileType, remark }) => Number(fileType) !== 1 && Number(remark) !== 1).length
}

/** A count that is not requested until the first `reload` */
function useCount(count: () => Promise<number>) {
  const reloads = ref<number>()
  const reading = useReading(count, { of: () => reloads.value, keep: true })
  function reload() {
    reloads.value = (reloads.value ?? 0) + 1
  }
  return { current: () => reading.value ?? 0, reload }
}

export type Counters = ReturnType<typeof useCounters>

export function useCounters() {
  const alarms = [
    () => countAlarms(1),
    () => countAlarms(2),
    countDisasters,
    countFaultTrips,
    countUavDefects,
  ].map(useCount)
  const owed = useCount(countFeedback)
  const unread = useCount(countReports)
  return reactive({
    alarmNum: computed(() => alarms.reduce((sum, { current }) => sum + current(), 0)),
    clNum: computed(owed.current),
    reportNum: computed(unread.current),
    /** Alarms of today, faults of the month */
    getnewestwarn: () => alarms.forEach(({ reload }) => reload()),
    getDaiChuli: owed.reload,
    getReportNum: unread.reload,
  })
}
