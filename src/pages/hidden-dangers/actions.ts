/** What each action of a hidden danger's detail does: most open a form with what it needs of the record. */
import { toast } from '@/app/services/feedback'
import { backTo, open } from '@/app/services/navigation'
import { useAction } from '@/components/forms/submit'
import { delHiddenDanger, type Danger, type Texts } from './api'
import type { ActionName } from './rights'
import { readable } from './text'

/** By big type */
const investigationForms: Record<string, string> = {
  '01': 'HiddenCheck',
  1: 'HiddenCheck',
  2: 'HiddenCheckShortOut',
  3: 'HiddenCheckTree',
  4: 'HiddenCheckFish',
  5: 'HiddenCheckFire',
}

/** `readAgain` shows where the danger stands after a refusal: somebody else may have moved it on. */
export function useActions(
  dangerId: string,
  readAgain: () => unknown,
): Record<ActionName, (danger: Danger) => unknown> {
  const { submit } = useAction()
  const form = (name: string, more?: Texts) => open(name, { query: { dangerId, ...more } })

  return {
    误报: () =>
      submit({
        question: { message: '是否确认隐患误报操作' },
        send: () => delHiddenDanger(dangerId),
        done: ({ msg }) => toast(msg),
        next: () => backTo('HiddenManagement'),
        showError(words) {
          toast(words)
          readAgain()
        },
      }),
    转缺陷: () => open('faultPage', { query: { item: dangerId } }),
    归档: (danger) =>
      open('pigeonhole', {
        query: {
          id: danger.id,
          bigTypeName: danger.big_type_name,
          bigTypeId: danger.big_type_id,
          smallTypeId: danger.small_type_id,
          smallTypeName: danger.small_type_name,
          danger_grade_name: danger.danger_grade_name,
          danger_grade_id: danger.danger_grade_id,
          flood_control_flag: danger.flood_control_flag,
          hidden_danger_explain: readable(danger.hidden_danger_explain),
        },
      }),
    督查整改: ({ company_id }) => form('inspectorRectificationAdd', { entertype: '1', company_id }),
    级别变更: ({ danger_grade_name, danger_grade_id }) =>
      form('RankChange', { dangerGradeName: danger_grade_name, dangerGradeId: danger_grade_id }),
    处理跟踪: () => form('TailAfterServer'),
    信息修改({ id, big_type_id, hidden_danger_explain }) {
      const name = investigationForms[String(big_type_id)]
      if (!name) return toast('暂无此隐患大类的信息修改')
      return form(name, {
        id,
        bigTypeId: big_type_id,
        hidden_danger_explain: readable(hidden_danger_explain),
      })
    },
    申请关闭: () => form('ApplyForClose'),
    闭环审核: () => form('CloseCheck'),
    微拍绑定: () => form('Weipai'),
    现场值守: (danger) => open('keepWatchCreate', { query: { dangerId, enter: '3' }, record: danger }),
    新增报销凭证: () => form('addRemiburse'),
  }
}
