/** The kinds of patrol that have tasks of their own, by `planType`, and what differs between their screens. */
export interface PatrolKind {
  planType: '1' | '2' | '3'
  title: string
  /** Route names of its list of plans and of a plan's tasks */
  plans: RouteName
  tasks: RouteName
  /** The report form's own code for it */
  entryType: string
  /** What the start of a patrol on foot is called */
  onFoot: string
  /** Held to the electronic fence */
  fenced?: boolean
}

export const kinds: PatrolKind[] = [
  {
    planType: '1',
    title: '周期巡视任务',
    plans: 'PeriodTourList',
    tasks: 'PeriodTour',
    entryType: '3',
    onFoot: '立即巡视',
    fenced: true,
  },
  {
    planType: '2',
    title: '特殊巡视任务',
    plans: 'SpecialTourPlanList',
    tasks: 'SpecialTour',
    entryType: '4',
    onFoot: '立即巡视',
  },
  {
    planType: '3',
    title: '故障巡视任务',
    plans: 'FaultTourList',
    tasks: 'FaultTour',
    entryType: '2',
    onFoot: '人工巡视',
  },
]
