/** What waits for the user: the three badges over the map. Each count changes only with a good answer. */
import { computed, reactive, ref } from 'vue'
import { currentUser } from '@/app/services/user'
import {
  countAlarms,
  countFaultTrips,
  countUavDefects,
  disasterAlarms,
  feedback,
  warningReports,
} from './api'

export function useCounters() {
  const alarms = reactive({
    wpWclCopunt: 0,
    wpYyhCopunt: 0,
    zhWclCopunt: 0,
    zhYyhCopunt: 0,
    yxCopunt: 0,
    wrjYcount: 0,
  })
  const clNum = ref(0)
  const reportNum = ref(0)

  const into = (field: keyof typeof alarms, count: Promise<number | null>) =>
    count.then((found) => found !== null && (alarms[field] = found)).catch(() => {})

  async function disasters() {
    const first = await disasterAlarms('9')
    const second = first && (await disasterAlarms('10'))
    if (!second) return
    const inState = (state: string) =>
      [...first, ...second].filter(({ statusDesc }) => statusDesc === state).length
    alarms.zhWclCopunt = inState('未处理')
    alarms.zhYyhCopunt = inState('有隐患')
  }

  return {
    alarmNum: computed(() => Object.values(alarms).reduce((sum, count) => sum + count, 0)),
    clNum,
    reportNum,

    /** Alarms of today, faults of the month */
    getnewestwarn() {
      void into('wpWclCopunt', countAlarms(1))
      void into('wpYyhCopunt', countAlarms(2))
      disasters().catch(() => {})
      void into('yxCopunt', countFaultTrips())
      void into('wrjYcount', countUavDefects())
    },
    /** Alarm feedback that the user still owes */
    async getDaiChuli() {
      clNum.value = 0
      const rows = await feedback(currentUser()?.sysEmp?.id ?? '').catch(() => [])
      clNum.value = rows.filter(({ dealDesc }) => dealDesc === '未处理').length
    },
    /** Warning reports of the last days that the user has not read */
    async getReportNum() {
      const rows = await warningReports().catch(() => null)
      if (!rows) return
      reportNum.value = rows.filter(
        ({ fileType, remark }) => Number(fileType) !== 1 && Number(remark) !== 1,
      ).length
    },
  }
}
