/** The four forms that add a step to a hidden danger's history, by their routes. */
import { dangerLevels } from '@/app/services/classifications'
import type { Answer } from '@/app/services/http'
import type { Level } from '@/app/services/levels'
import { types } from '@/app/services/lookups'
import type { Step } from '@/components/findings/HistorySteps.vue'
import {
  applyCloseHiddenDanger,
  handleHiddenDangerCloseApply,
  saveHiddenDangerDispose,
  stepOf,
  updateHiddenDangerLevel,
  type Disposal,
  type Handling,
} from '../api'

interface Form {
  title: string
  /** It only adds to the danger: there may be one after the other, in any state. */
  isFollowUp?: boolean
  /** It decides on what others have done. */
  judges?: boolean
  /** Its choice is the danger's grade, which starts as it is now. */
  changesGrade?: boolean
  /** The required choice, and its error message */
  choice?: [level: Level<never>, missing: string]
  /** The text field, and its error message if it is required */
  text: [label: string, missing?: string]
  photos?: boolean
  history: [heading: string, step: (record: Disposal) => Step]
  buttons: Record<string, (entered: Handling) => Promise<Answer>>
  /** The status to which each leads, where there are several or it stays */
  leadsTo?: Record<string, string>
  /** The form's own success and error messages, instead of the service's */
  done?: string
  refused?: string
}

/** Who did what comes first, and the time under it. */
function briefStep(record: Disposal): Step {
  const { title, text, when, photos } = stepOf(record)
  return { title: `${title}\u00a0\u00a0${text}`, who: when, photos }
}

export const handlings: Record<string, Form> = {
  TailAfterServer: {
    title: '跟踪处理',
    isFollowUp: true,
    choice: [
      { label: '处置类型', title: '处理类型', load: () => types('getDangerDisposeType') },
      '请选择处置类型',
    ],
    text: ['处理内容', '请输入处理内容'],
    photos: true,
    history: ['处置记录', stepOf],
    buttons: { 确认: saveHiddenDangerDispose },
    done: '处置信息保存成功',
    refused: '处置信息保存失败',
  },
  RankChange: {
    title: '级别变更',
    changesGrade: true,
    choice: [{ ...dangerLevels.grade, title: '隐患等级' }, '请选择隐患等级'],
    text: ['变更说明:', '请输入变更说明'],
    history: ['处置记录:', briefStep],
    buttons: { 确认: updateHiddenDangerLevel },
    leadsTo: { 确认: '2' },
  },
  ApplyForClose: {
    title: '申请关闭',
    text: ['处理内容'],
    photos: true,
    history: ['处置记录', stepOf],
    buttons: { 确认: applyCloseHiddenDanger },
  },
  CloseCheck: {
    title: '闭环审核',
    judges: true,
    text: ['审核意见', '请输入审核意见'],
    history: ['处置记录', stepOf],
    buttons: { 驳回: handleHiddenDangerCloseApply('2'), 通过: handleHiddenDangerCloseApply('4') },
    leadsTo: { 驳回: '2', 通过: '4' },
  },
}
