/** The two kinds of cameras whose pictures are browsed alike, by their routes. */
export interface CameraKind {
  title: string
  equipType: string
  /** Label of the "all units" option on today's tab */
  allUnits: string
  /** Towers loaded per tap on "加载更多" */
  batch: number
  /**
   * A micro-camera takes capture commands and has a screen of its own. There are so many that their pictures are
   * searched only once a tower is chosen, and their services tell lines apart by `xlxz` as well.
   */
  micro: boolean
}

export const cameraKinds: Record<string, CameraKind> = {
  perception: { title: '微拍', equipType: '010', allUnits: '运维单位', batch: 5, micro: true },
  defeatfire: { title: '防山火', equipType: '020', allUnits: '全部地市', batch: 10, micro: false },
}
