/** Fires, the ice seen at stations and towers, and the published warning reports. */
import { dayText, lazyState, picker, random } from '../../kit'
import { province, type Line, type Person, type Tower } from '../../province'
import { once } from '../../province/once'
import { kilometres, toPlane } from '../../province/plane'
import { noise } from '../../province/random'
import { latestFirst, timeOnDay } from '../alarms/times'
import { millisecondsOf } from '../faults/state'
import { rain, temperature, wind } from '../map-home/weather'

// --- Fires

export const fireTypes = ['林火', '烧荒', '祭祀用火', '秸秆焚烧', '雷电']
/**
 * The made-up fires draw from the first three only, so the last one never occurs among them.
 */
export const lineConditions = ['无影响', '有影响', '退出重合闸', '线路跳闸']

/** Kept as the forms send it */
export type Fire = Record<string, string | number> & { recordid: string; recoidtime: string }

export const firesOf = lazyState(() => {
  // The picker and the direct draws share this generator, so adding, removing or moving a draw
  // changes the values that come after it.
  const rng = random('fires')
  const pick = picker(rng)
  /** Verified or not, and how far it was dealt with */
  const states = [[1, 0], [1, 2], [0, 0], [1, 1]] // prettier-ignore
  return Array.from({ length: 40 }, (_, index): Fire => {
    const line = pick(province.lines)
    const tower = pick(line.towers)
    // The first five fires fall on today, at shares from 5/6 down to 1/6. The others go back every
    // second day: index 5 is one day ago, index 6 three days and index 39 sixty-nine. The list is
    // thereby newest first without sorting.
    const at = index < 5 ? timeOnDay(0, 1 - (index + 1) / 6) : timeOnDay(index * 2 - 9, rng())
    // The first twelve go through the four states three times, so each state has examples. All
    // later fires count as verified and dealt with to degree 1.
    const [checked, managed] = index < 12 ? states[index % 4] : [1, 1]
    // Becomes false for an unverified fire. Spreading false into the record below adds no keys, so
    // such a fire lacks these fields entirely.
    const verified = checked === 1 && {
      fire_TYPE: pick(fireTypes),
      line_TRIP: pick(lineConditions.slice(0, 3)),
      land_TYPE: pick(['灌木', '茅草', '松林']),
      area: String(20 + Math.floor(rng() * 600)),
      continuity: pick(['1', '2']),
      go_OUT: managed === 1 ? '1' : '2',
      loss: '无设备损失',
      reportor: province.people.find(({ team }) => team === line.team)?.name ?? '',
      report_DEPARTMENT: line.county.name,
      fire_pic_url: [0, 1].map((order) => `alarm/${10 - order}/site-${index}/F${index + order}.jpg`).join(),
    }
    return {
      recordid: `SH${String(index + 1).padStart(4, '0')}`,
      recoidtime: at,
      retort_TIME: at.slice(0, 16),
      start_TIME: at.slice(0, 16),
      line_id: line.id,
      line_name: line.fullName,
      tower_id: tower.id,
      tower_name: tower.number,
      region: line.city.name,
      lat: tower.lat,
      lon: tower.lng,
      levelid: pick(['Fire_One_Level', 'Fire_One_Level', 'Fire_Two_Level', 'Fire_Three_Level']),
      direction: pick(['正东', '正南', '西北', '东南']),
      distance: (80 + rng() * 1900).toFixed(3),
      datasource: pick(['卫星监测', '防山火装置']),
      situation: `${tower.number}杆塔附近山坡发现火点，有向线路蔓延的可能`,
      fire_check_code: checked,
      fire_management_code: managed,
      proId: managed ? `CZ${index + 1}` : '',
      ...verified,
    }
  })
})

// --- Ice

export interface Station {
  /**
   * Built from the city's id and the order of the height, which keeps it unique. It also seeds the
   * station's made-up reports.
   */
  id: string
  name: string
  /**
   * The very object from province.lines, so other code may compare lines with ===.
   */
  line: Line
  tower: Tower
}

/** Each city company keeps some, under its lines in the hills. */
export const stations = once(() => {
  // The list is built once and shared. Reports point to these objects, and grouping by station
  // depends on there being one object for each.
  const pick = picker(random('stations'))
  const heights = ['鹰嘴岩', '大风垭', '雪峰顶']
  return province.cities.flatMap((city) =>
    heights.map((height, order): Station => {
      // Drawn from the city's own lines, so station.line.city is always the city that keeps the
      // station.
      const line = pick(province.lines.filter((line) => line.city === city))
      const name = `${city.place}${height}观冰站`
      return { id: `GB-${city.id}-${order + 1}`, name, line, tower: pick(line.towers) }
    }),
  )
})

/** The towers from which ice is reported */
const watchedTowers = once(() => {
  // Twelve independent draws, so the same tower may appear more than once.
  const pick = picker(random('tower ice'))
  return Array.from({ length: 12 }, () => pick(province.towers))
})

/**
 * What observers and weather stations read at a place. Where ice is watched, the heights stand in freezing cloud
 * whatever the season, so that there is always ice to look at.
 */
export function weatherAt(place: { lng: number; lat: number }, at: number) {
  const [x, y] = toPlane([place.lng, place.lat])
  const heights = [...stations().map(({ tower }) => tower), ...watchedTowers()]
  // Within half a kilometre of a station's tower or a watched tower, a place counts as freezing.
  const freezing = heights.some((tower) => kilometres(tower, place) < 0.5)
  // Time shifts the x coordinate by one unit per hour, so the pattern moves across the map instead
  // of standing still.
  const drift = noise(x - at / 3_600_000, y, 90, 2, 241)
  // In freezing places a drift of -1 gives -6.0 degrees and a drift of 1 gives -1.0, so it stays
  // below zero in that range. Humidity is capped at 99. The wind direction starts from 380, not
  // 20, so that negative noise still leaves a positive number before the remainder: noise of -0.5
  // gives 335.
  return {
    temperature: freezing ? -3.5 + 2.5 * drift : temperature(x, y, at),
    humidity: Math.min(99, freezing ? 92 + 6 * drift : 72 + 6 * rain(x, y, at) + 15 * drift),
    windSpeed: wind(x, y, at) / 2,
    /** Degrees from north */
    windDirection: (380 + 90 * noise(x, y, 200, 2, 251)) % 360,
  }
}

/**
 * Clockwise from north in steps of 45 degrees; the index is computed from the wind direction, so
 * the order must stay.
 */
const directions = ['北', '东北', '东', '东南', '南', '西南', '西', '西北']

export interface IceReport {
  id: string
  /**
   * Text that begins with the day, as reports of today are found by comparing its start with
   * dayText().
   */
  at: string
  by: Pick<Person, 'id' | 'name' | 'mobile'>
  /** As the form sent them */
  fields: Record<string, string | undefined>
  /** Keys of stored pictures */
  pictures: string[]
}

/**
 * Goes by the wording of the status, not by the thickness. Both severities contain this word and
 * '无覆冰' does not; a missing status counts as no ice.
 */
export const isIced = ({ fields }: IceReport) => Boolean(fields.icestatus?.includes('导地线'))

function observed(id: string, at: string, tower: Tower, thickness: number): IceReport {
  // Seeded by the report's id, so its draws do not depend on how many other reports are made.
  const pick = picker(random(id))
  const line = province.line(tower.lineId)!
  const air = weatherAt(tower, millisecondsOf(at))
  const iced = thickness > 0
  const severity = thickness < 5 ? '导地线轻微覆冰' : '导地线明显或严重覆冰'
  const remark = iced ? '线路运行正常，覆冰仍有发展趋势' : '线路运行正常'
  // Someone from the line's team must exist, since the result is used without a check. For the
  // wind, 340 degrees divided by 45 rounds to 8, and the remainder brings it back to index 0,
  // north.
  return {
    id,
    at,
    by: province.people.find(({ team }) => team === line.team)!,
    pictures: iced ? [1, 2].map((order) => `alarm/ice/${id}/I${order * 3}.jpg`) : [`ice/${id}.jpg`],
    fields: {
      weather: iced ? pick(['雪', '雾', '雨雾混合']) : pick(['阴', '晴']),
      temp: air.temperature.toFixed(1),
      humidity: air.humidity.toFixed(0),
      windspeed: air.windSpeed.toFixed(1),
      winddire: directions[Math.round(air.windDirection / 45) % 8],
      icestatus: iced ? severity : '无覆冰',
      ismoniline: '有',
      line_thickness: thickness.toFixed(2),
      length_diameter: thickness.toFixed(2),
      ice_weight_calculation: (thickness * 0.93).toFixed(2),
      runline_situation: remark,
      remark,
    },
  }
}

/** The latest first. Observers report twice a day while a cold spell builds up; some stations have been left. */
export const stationReportsOf = lazyState(() =>
  stations()
    .flatMap((station, index) => {
      const rng = random(station.id)
      // Every fourth station has no ice at all; the others get a peak between 1 and 10.
      const peak = index % 4 === 3 ? 0 : 1 + rng() * 9
      // How many days ago the last report was made, or 0 for a station still in use. Index 2 gives
      // 3 and index 4 gives 2. Stations that were left get 4 reports instead of 14.
      const left = index % 7 === 2 || index % 5 === 4 ? 1 + (index % 3) : 0
      return Array.from({ length: left ? 4 : 14 }, (_, age) => {
        // Two ages share a day, the even one later than the odd one. The random part is under 0.1,
        // too little to swap them. With left 0, age 3 falls on yesterday at a share of 0.3 to 0.4.
        const at = timeOnDay(left + Math.floor(age / 2), (age % 2 ? 0.3 : 0.7) + rng() * 0.1)
        // Ice shrinks with age: a peak of 8 gives 7.36 to 8 at age 0. From age 11 on the product
        // is not above zero, and the maximum holds it at 0.
        const thickness = Math.max(0, peak * (1 - age / 11 - rng() * 0.08))
        return { station, ...observed(`${station.id}-${age}`, at, station.tower, thickness) }
      })
    })
    .sort(latestFirst),
)
export type StationReport = ReturnType<typeof stationReportsOf>[number]

/** Reports from towers, the latest first */
export const towerReportsOf = lazyState(() => {
  const rng = random('tower reports')
  const towers = watchedTowers()
  // The tower is optional in the type because a report added later may name a tower that is not
  // found.
  return Array.from({ length: 48 }, (_, index): IceReport & { tower?: Tower } => {
    const tower = towers[index % towers.length]
    // Four rounds over the twelve towers, one day further back each time: index 13 is the second
    // tower, yesterday.
    const at = timeOnDay(Math.floor(index / towers.length), rng())
    // Ranges from -3 to 7 before the cut, so about three in ten reports come out without ice.
    const thickness = Math.max(0, rng() * 10 - 3)
    return { tower, ...observed(`LB${index + 1}`, at, tower, thickness) }
  }).sort(latestFirst)
})

// --- Warning reports

export const reportTypes: Record<string, string> = {
  1: '值班日报',
  2: '雨雪冰冻灾害预报',
  3: '覆冰舞动预报',
  4: '气象专报',
}

export const reportsOf = lazyState(() =>
  Array.from({ length: 24 }, (_, index) => {
    // Two reports a day: indexes 0 and 1 are today's, 2 and 3 yesterday's. The even one has the
    // later time, so the list starts with the newest.
    const days = Math.floor(index / 2)
    const type = '2341'[index % 4]
    // The covered period runs from the day after the report to the third day after it. The first
    // five reports start unread.
    return {
      id: `R${index + 1}`,
      type,
      name: `${reportTypes[type]}（${dayText(-days)}）`,
      source: ['省公司', '专业', 'Halvex'][index % 3],
      at: timeOnDay(days, index % 2 ? 0.3125 : 0.6875),
      covers: [dayText(1 - days), dayText(3 - days)],
      read: index > 4,
    }
  }),
)
