/** What each action of a hidden danger's detail does: most open a form with what it needs of the record. */
import { toast } from '@/app/services/feedback'
import { backTo, open } from '@/app/services/navigation'
import { withdraw } from '@/components/findings/findings'
import { useAction } from '@/components/forms/submit'
import type { Reading } from '@/components/loading/reading'
import { delHiddenDanger, progressOf, type Danger, type DangerDetail, type Texts } from './api'
import type { ActionName, Rights } from './rights'
import { readable } from './text'

/** Route names by `big_type_id` */
const investigationForms: Partial<Record<string, RouteName>> = {
  '01': 'HiddenCheck',
  1: 'HiddenCheck',
  2: 'HiddenCheckShortOut',
  3: 'HiddenCheckTree',
  4: 'HiddenCheckFish',
  5: 'HiddenCheckFire',
}

/**
 * Returns one handler for each action name. The handlers look at reading when they run, not when
 * this is called, so a form is opened with the progress of the record as it then stands; without a
 * loaded record the progress is made from an empty detail.
 */
export function useActions(
  dangerId: string,
  reading: Reading<{ rights: Rights; detail: DangerDetail }>,
): Record<ActionName, (danger: Danger) => unknown> {
  const { submit } = useAction()
  /** What a form changes is known by the id in its record. */
  const openWith = (name: RouteName, query: Texts) =>
    open(name, { query, record: { id: dangerId, ...progressOf(reading.value?.detail ?? {}) } })
  const openForm = (name: RouteName, more?: Texts) => openWith(name, { dangerId, ...more })

  return {
    误报: ({ big_type_name, small_type_name, lineTowerName }) =>
      submit({
        rowName: [big_type_name, small_type_name, lineTowerName],
        question: { message: '是否确认隐患误报操作' },
        record: reading,
        // Judges by the current reading and not by the danger passed in: once the status has moved
        // on, 误报 is no longer among the rights and the deletion is not sent. The assertion holds
        // because an action is offered only from a loaded record.
        offered: () => reading.value!.rights.actions.includes('误报'),
        send: () => delHiddenDanger(dangerId),
        // The id must also leave the findings of patrols that are still drafts, or they would go
        // on naming a deleted danger.
        done({ msg }) {
          toast(msg)
          withdraw(dangerId)
        },
        next: () => backTo('HiddenManagement'),
      }),
    // This form gets the id as item, so it bypasses openForm, which would add dangerId to the
    // query.
    转缺陷: () => openWith('faultPage', { item: dangerId }),
    归档: (danger) =>
      openWith('pigeonhole', {
        id: danger.id,
        bigTypeName: danger.big_type_name,
        bigTypeId: danger.big_type_id,
        smallTypeId: danger.small_type_id,
        smallTypeName: danger.small_type_name,
        danger_grade_name: danger.danger_grade_name,
        danger_grade_id: danger.danger_grade_id,
        flood_control_flag: danger.flood_control_flag,
        hidden_danger_explain: readable(danger.hidden_danger_explain),
      }),
    督查整改: ({ company_id }) => openForm('inspectorRectificationAdd', { entertype: '1', company_id }),
    级别变更: ({ danger_grade_name, danger_grade_id }) =>
      openForm('RankChange', { dangerGradeName: danger_grade_name, dangerGradeId: danger_grade_id }),
    处理跟踪: () => openForm('TailAfterServer'),
    // Types are looked up as text: '1' and '01' are separate keys that lead to the same form. A
    // missing type turns into the text 'undefined' or 'null', finds no entry and ends in the
    // message, like an unknown one.
    信息修改({ id, big_type_id, hidden_danger_explain }) {
      const name = investigationForms[String(big_type_id)]
      if (!name) return toast('暂无此隐患大类的信息修改')
      const explanation = readable(hidden_danger_explain)
      return openForm(name, { id, bigTypeId: big_type_id, hidden_danger_explain: explanation })
    },
    申请关闭: () => openForm('ApplyForClose'),
    闭环审核: () => openForm('CloseCheck'),
    微拍绑定: () => openForm('Weipai'),
    现场值守: () => openForm('keepWatchCreate', { enter: '3' }),
    新增报销凭证: () => openForm('addRemiburse'),
  }
}
