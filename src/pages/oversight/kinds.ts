/** The kinds of patrol that have a card among the figures, and the route of the list behind each. */
export const patrolKinds = [
  { code: '1', name: '周期巡视', list: 'cycleTour', color: '#55C4D2' },
  { code: '2', name: '特殊巡视', list: 'qjSpecialTour', color: '#3EA1F5' },
  { code: '5', name: '快速巡视', list: 'watchTour', color: '#EF80D6' },
] as const
