/*
 * Counts the sample pictures by kind, voltage, city, part and month, lists them by page, and
 * generates the helicopter's figures. The distribution routes differ just in their categories and
 * in how a sample finds its own; `distribution` does the grouping for them. It answers with
 * parallel arrays, where the same place means the same category. The helicopter figures don't use
 * the library but random draws, for the yearly ones scaled by line length.
 */
import { endpoints, dayText, leaderOf, ok, paged, random, type Services, type World } from '../../kit'
import { province } from '../../province'
import { libraryOf, parts } from './state'
import { matches, named } from './rows'

type Sample = ReturnType<typeof libraryOf>[number]

/** "001" to "008": alternating or direct current, one circuit or two, suspension or tension */
function towerType({ line, tower }: Sample) {
  // The parts 4, 2 and 1 add up without clashing, so each combination has its own code. Tower 15
  // of a direct current 一线 gives 1 + 4 + 2 + 1, "008".
  const direct = line.voltage.text.startsWith('直流') ? 4 : 0
  const double = /[一二]线$/.test(line.name) && tower.index % 2 ? 2 : 0
  const tension = tower.index % 5 === 0 ? 1 : 0
  return `00${1 + direct + double + tension}`
}

/** The library of sample pictures, and what the helicopter has done */
export function figures(services: Services, world: World) {
  const { post } = endpoints(services, '/kavoDrone/uav')
  const { cities, voltages, lines } = province

  // A part's code is its place in `parts`, counted from 1, so reordering that list changes the
  // codes.
  post('defect/listPart', () => ok(parts.map((name, at) => ({ name, code: String(at + 1) }))))

  post('distribution/getImageTypeCount', () =>
    ok(
      ['可见光', '红外', '变焦'].map((NAME) => ({
        NAME,
        num: libraryOf(world).filter(({ kind }) => kind === NAME).length,
      })),
    ),
  )

  /** `names` are the keys of the lists of categories and of totals. */
  function distribution<C>(
    names: [string, string],
    categories: C[],
    categoryOf: (sample: Sample) => C | false | undefined,
  ) {
    // Starting with an empty group per category keeps their order and gives 0 where no sample
    // falls.
    const groups = new Map<unknown, Sample[]>(categories.map((category) => [category, []]))
    // A sample whose category is false, undefined or not listed is dropped, so the totals can be
    // less than the library.
    for (const sample of libraryOf(world)) groups.get(categoryOf(sample))?.push(sample)
    const count = (counts: (sample: Sample) => boolean) =>
      [...groups.values()].map((group) => group.filter(counts).length)
    return ok({
      [names[0]]: categories,
      [names[1]]: count(() => true),
      outLineList: count(({ offline }) => offline),
      uavList: count(({ offline }) => !offline),
    })
  }
  post('distribution/getVoltageDistribution', () =>
    distribution(
      ['dydjList', 'allNumList'],
      voltages.map(({ name }) => name),
      ({ line }) => line.voltage.name,
    ),
  )
  post('distribution/getUavUnitDistribution', () =>
    distribution(
      ['unitList', 'allNum'],
      cities.map(({ name }) => name),
      ({ line }) => line.city.name,
    ),
  )
  // Samples of another tower type yield false here and so are not counted.
  post('distribution/getUavPositionDistribution', ({ code }) =>
    distribution(
      ['positionList', 'allNumList'],
      parts,
      (sample) => towerType(sample) === code && named(parts, sample.finding),
    ),
  )
  post('distribution/getUavTimeDistribution', () => {
    // "2024-05-17" gives 5; the same month of two years shares a group.
    const monthOf = ({ day }: Sample) => Number(day.slice(5, 7))
    return distribution(
      ['integerList', 'allNumList'],
      [...new Set(libraryOf(world).map(monthOf))].reverse(),
      monthOf,
    )
  })

  post('distribution/pageGetDefectData', (fields) => {
    // Keyed by the line object, so samples must refer to the very lines of `province.lines`.
    const uploaders = new Map(lines.map((line) => [line, leaderOf(line).name]))
    // `source` "2" asks for offline uploads, another value for the app's. `endTime` is read only
    // together with `beginTime`, and both days are included.
    const found = libraryOf(world).filter(
      ({ line, finding, offline, day }) =>
        matches(line, fields.ywdwId, fields.voltageCode, fields.lineId) &&
        (!fields.partId || finding === fields.partId) &&
        (!fields.source || offline === (fields.source === '2')) &&
        (!fields.userName || uploaders.get(line)!.includes(fields.userName)) &&
        (!fields.beginTime || (day >= fields.beginTime && day <= fields.endTime)),
    )
    return paged(found, fields, ({ line, finding, offline, day, key }) => ({
      unit: line.city.name,
      lineName: line.fullName,
      positon: named(parts, finding),
      source: offline ? '离线上传' : 'APP上传',
      userName: uploaders.get(line),
      photoTime: day,
      url: key,
      transferOss: '1',
    }))
  })

  const { get } = endpoints(services, '/kavoIndex/index/secondfloor')

  // It flies along the lines of the four highest voltages.
  get('helicopterYearDistribution', () => {
    const rng = random('helicopter')
    const years = [4, 3, 2, 1, 0].map((age) => `${Number(dayText().slice(0, 4)) - age}年`)
    const kilovolts = ({ name }: { name: string }) => Number(name.replace(/\D/g, ''))
    // Sorts a copy, since `voltages` is shared and other answers list it in its own order.
    const highest = [...voltages].sort((a, b) => kilovolts(b) - kilovolts(a))
    // Needs at least four voltages, one for each colour.
    const voltageData = ['#6d5bd0', '#3f8cf0', '#2fb5b0', '#f0a63c'].map((color, at) => {
      // Each year gets one to two times the total length of that voltage's lines: 250 with a draw
      // of 0.4 gives 350.
      const length = lines.reduce((sum, line) => sum + (line.voltage === highest[at] ? line.length : 0), 0)
      return {
        name: highest[at].name,
        color,
        list: years.map(() => Number((length * (1 + rng())).toFixed(1))),
      }
    })
    const yAxis = years.map((_, at) => voltageData.reduce((sum, { list }) => sum + list[at], 0))
    return ok({ xAxis: years, yAxis, voltageData })
  })

  get('helicopterQxYhUnitDistribution', () => {
    const rng = random('helicopter findings')
    // Both lists draw from one generator; `most` itself is not reached, so 60 gives 0 to 59.
    const found = (most: number) =>
      cities.map(({ name }) => ({ officeName: name, num: Math.floor(rng() * most) }))
    return ok({ qxList: found(60), yhList: found(14) })
  })
}
