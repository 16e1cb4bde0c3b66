/** The three kinds of assignment, each with a list of plans and a screen for one plan's towers. */
export const assignments = [
  { taskType: '1', title: '专业指派', plans: 'zyZhiPai', towers: 'zyDeatil' },
  { taskType: '2', title: '辅助指派', plans: 'fzZhiPai', towers: 'fzDeatile' },
  { taskType: '3', title: '属地指派', plans: 'sdZhiPai', towers: 'landDeatil' },
] as const

export const assignmentAt = (route: unknown) =>
  assignments.find(({ plans, towers }) => plans === route || towers === route)!

/** The message after an assignment. For the volunteers' kind, the service's `msg` takes precedence over `defaultMessage`. */
export const resultMessage = (taskType: string, defaultMessage: string, answer: { msg?: string } | null) =>
  taskType === '2' ? answer?.msg || defaultMessage : defaultMessage
