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

  let reloads = 0

  /** Today's disasters in each handling state; nothing unless both lists are there */
  async function countDisasters() {
    const first = await disasterAlarms('9')
    const second = first && (await disasterAlarms('10'))
    if (!second) return null
    const inState = (state: string) =>
      [...first, ...second].filter(({ statusDesc }) => statusDesc === state).length
    return { unhandled: inState('未处理'), dangerous: inState('有隐患') }
  }

  return {
    alarmNum: computed(() => Object.values(alarms).reduce((sum, count) => sum + count, 0)),
    clNum,
    reportNum,

    /** Alarms of today, faults of the month */
    getnewestwarn() {
      const reload = ++reloads
      async function take(field: keyof typeof alarms, answer: Promise<number | null | undefined>) {
        const count = await answer.catch(() => null)
        if (count != null && reload === reloads) alarms[field] = count
      }
      const disasters = countDisasters()
      void take('wpWclCopunt', countAlarms(1))
      void take('wpYyhCopunt', countAlarms(2))
      void take(
        'zhWclCopunt',
        disasters.then((counts) => counts?.unhandled),
      )
      void take(
        'zhYyhCopunt',
        disasters.then((counts) => counts?.dangerous),
      )
      void take('yxCopunt', countFaultTrips())
      void take('wrjYcount', countUavDefects())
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
