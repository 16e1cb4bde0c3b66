/**
 * The classification of defects, part → place → description, each description with an example as an inspector would
 * write it down and the grade that it usually gets.
 */
interface Kind {
  part: Entry
  place: Entry
  description: Entry
  example: string
  grade: string
}

export interface Entry {
  id: string
  name: string
}

const table: [part: string, place: string, description: string, grade: string, example: string][] = [
  ['基础', '保护帽', '开裂', '1', '保护帽开裂，表面剥落'],
  ['基础', '基础本体', '沉降', '3', 'D 腿基础沉降约 4 cm，塔腿轻微变形'],
  ['基础', '护坡', '坍塌', '3', '上边坡垮塌约 6 m，距塔腿 3 m'],
  ['杆塔', '塔材', '缺失', '1', '塔材缺失 1 根'],
  ['杆塔', '塔材', '锈蚀', '1', '横担以下塔材锈蚀，漆层脱落'],
  ['杆塔', '塔身', '倾斜', '2', '顺线路方向倾斜，倾斜率约 6‰'],
  ['杆塔', '塔身', '鸟巢', '2', '横担上方鸟巢 1 处，距导线约 1.5 m'],
  ['导线', '本体', '断股', '3', '断股 3 处，靠近大号侧挂点'],
  ['导线', '本体', '挂异物', '3', 'A 相挂风筝线约 5 m'],
  ['导线', '间隔棒', '松脱', '2', '第 4 个间隔棒松脱，滑移约 0.8 m'],
  ['地线', '本体', '断股', '2', '左侧地线断股 1 处'],
  ['地线', '放电间隙', '间隙不符', '1', '放电间隙偏大，需调整'],
  ['绝缘子', '伞裙', '破损', '2', '伞裙破损 2 片'],
  ['绝缘子', '瓷件', '自爆', '2', 'B 相自爆 1 片，共 28 片'],
  ['绝缘子', '表面', '积污', '1', '表面积污较重，建议清扫'],
  ['金具', '防振锤', '移位', '2', '防振锤移位约 1.2 m'],
  ['金具', '耐张线夹', '发热', '3', '线夹 86 ℃，相邻相 31 ℃'],
  ['金具', '销钉', '缺失', '2', '悬垂串挂点开口销缺失 1 个'],
  ['接地装置', '引下线', '断裂', '2', 'A 腿接地引下线断裂'],
  ['接地装置', '接地体', '外露', '1', '接地体外露约 3 m'],
  ['附属设施', '杆号牌', '缺失', '1', '杆号牌缺失，需补装'],
  ['附属设施', '防鸟刺', '倒伏', '1', '防鸟刺倒伏 3 支'],
]

const ids = new Map<string, string>()
const counts = new Map<string, number>()

/** An entry's id is its parent's followed by its position among its siblings. */
function entry(parentId: string, name: string): Entry {
  const path = `${parentId}/${name}`
  if (!ids.has(path)) {
    const order = (counts.get(parentId) ?? 0) + 1
    counts.set(parentId, order)
    ids.set(path, parentId + String(order).padStart(2, '0'))
  }
  return { id: ids.get(path)!, name }
}

export const kinds = table.map(([partName, placeName, name, grade, example]): Kind => {
  const part = entry('', partName)
  const place = entry(part.id, placeName)
  return { part, place, description: entry(place.id, name), example, grade }
})

const levels = ['part', 'place', 'description'] as const

/** The entries of a level (1 to 3) below a parent; parts have none. */
export function libraryOf(level: number, parentId: string): Entry[] {
  const key = levels[level - 1]
  const below = level > 1 ? parentId : ''
  const found = new Map(kinds.map((kind) => [kind[key]?.id, kind[key]]))
  return [...found.values()].filter((one) => one && one.id.startsWith(below))
}
