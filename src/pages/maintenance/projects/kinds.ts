/** The seven kinds of item that a project is made of, by the route of their form. */
export interface ContentKind {
  title: string
  /** "1" tower, "2" conductor section, "3" ground-wire section */
  sb_type: string
  operate_type: string
  /** How its location is given: typed coordinates, a tower of the line, or a first and a last tower */
  place: 'point' | 'tower' | 'section'
  /** The `operate_type` that its procedures are listed under, where that differs */
  listedAs?: string
  /** The error message for a missing last tower, where it differs from the default */
  missingEnd?: string
}

// prettier-ignore
export const ContentKinds: Record<string, ContentKind> = {
  towerAddContent: { title: '新建杆塔', sb_type: '1', operate_type: '新建', place: 'point' },
  towerHadDown: { title: '已有杆塔', sb_type: '1', operate_type: '已有', place: 'tower', listedAs: '现有' },
  towerRemoveContent: { title: '拆除杆塔', sb_type: '1', operate_type: '拆除', place: 'tower' },
  lineAddContent: { title: '新建导线段', sb_type: '2', operate_type: '新建', place: 'section' },
  lineRemoveContent: { title: '拆除导线段', sb_type: '2', operate_type: '拆除', place: 'section', missingEnd: '请输入终止点!' },
  groundAddContent: { title: '新建地线段', sb_type: '3', operate_type: '新建', place: 'section' },
  groundRemoveContent: { title: '拆除地线段', sb_type: '3', operate_type: '拆除', place: 'section' },
}

/** As a menu, a row for each device */
export const kindMenu = ['杆塔', '导线段', '地线段'].map((device, index) => ({
  device,
  kinds: Object.entries(ContentKinds)
    .filter(([, { sb_type }]) => Number(sb_type) === index + 1)
    .map(([route, { title }]) => ({ route: route as RouteName, text: title })),
}))
