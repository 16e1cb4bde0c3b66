/*
 * Serves the weather over the map: forecasts, seasonal warnings, radar times, pictures and
 * lightning. Forecasts, strikes and pictures come from the shared weather model, while warnings
 * are drawn from a generator seeded with the day, so repeated requests agree. Strikes are
 * generated once for a day and kept in a module-wide map. Places are held in plane coordinates
 * inside and turned into degrees on the way out.
 */
import { endpoints, okResult, timeText, type Fields, type Services } from '../../kit'
import { province } from '../../province'
import { border } from '../../province/places'
import { inside, toDegrees, toPlane, type Point } from '../../province/plane'
import { random } from '../../province/random'
import { addPictures } from '../common/pictures'
import { forecast, startOfDay, storm } from './weather'
import { extremes, newest, storedWeather } from './weather-pictures'

const hour = 3_600_000
/**
 * Shortens a moment to its leading digits: 15:06 on 1 May 2026 gives 202605011506 at length 12 and
 * 20260501 at length 8.
 */
const digits = (at: number, length: number) => timeText(0, at).replace(/\D/g, '').slice(0, length)

/** Warnings by season: kind, colours in use, what is to be expected */
const winter: [kind: string, colours: string, text: string][] = [
  ['大雾', '黄色 橙色', '能见度小于500米的雾'],
  ['道路结冰', '黄色 橙色', '路表温度低于0℃，出现道路结冰'],
  ['寒潮', '蓝色 黄色', '最低气温下降8℃以上，并伴有5级以上偏北风'],
  ['暴雪', '蓝色 黄色 橙色', '降雪量达4毫米以上且持续'],
  ['大风', '蓝色 黄色', '平均风力6级以上，阵风8级'],
  ['霜冻', '蓝色', '地面最低温度下降到0℃以下'],
]
const summer: typeof winter = [
  ['暴雨', '蓝色 黄色 橙色 红色', '降雨量达50毫米以上且持续'],
  ['雷电', '黄色 橙色', '雷电活动，并伴有短时强降水'],
  ['雷雨大风', '蓝色 黄色', '阵风8级以上并伴有强雷电'],
  ['高温', '黄色 橙色 红色', '最高气温升至35℃以上'],
  ['冰雹', '橙色', '可能出现冰雹天气'],
  ['大风', '蓝色 橙色', '平均风力6级以上，阵风8级'],
  ['台风', '白色 蓝色', '受外围云系影响，风力逐渐加大'],
]

/**
 * Draws the 34 warnings of a day. Each takes five numbers from the generator in a fixed order
 * (county, level, minute, two offsets), so adding or moving a draw changes every later warning.
 */
function warningsOf(day: string) {
  const rng = random(`warnings ${day}`)
  // The dashes on both sides make this test the month alone; the day at the end of the text has no
  // dash after it.
  const cold = /-(11|12|01|02|03)-/.test(day)
  const kinds = cold ? winter : summer
  return Array.from({ length: 34 }, (_, index) => {
    const county = province.counties[Math.floor(rng() * province.counties.length)]
    // Kinds take turns by index: in winter, with six kinds, warning 7 gets the second.
    const [kind, colours, text] = kinds[index % kinds.length]
    const levels = colours.split(' ')
    const level = levels[Math.floor(rng() * levels.length)]
    // Squaring moves most warnings to the early hours: a draw of 0.5 gives minute 359, which is
    // 05:59.
    const minutes = Math.floor(rng() ** 2 * 1439)
    const clock = [Math.floor(minutes / 60), minutes % 60].map((part) => String(part).padStart(2, '0'))
    const place = county.place
    return {
      LON: county.lng + (rng() - 0.5) * 0.1,
      LAT: county.lat + (rng() - 0.5) * 0.1,
      alert_type: kind,
      alert_level: level,
      pub_time: `${day} ${clock.join(':')}:00`,
      pub_unit: `${place}气象台`,
      message: `${place}气象台发布${kind}${level}预警信号：预计未来12小时内我${place.slice(-1)}将出现${text}，请注意防范。`,
    }
  })
}

/** Lightning strikes where the storms of a day are strongest. */
const strikes = new Map<number, { at: number; place: Point; electric: number }[]>()
/**
 * The box around the border, from which strike places are drawn. In the plane y grows southwards,
 * so the smallest y is the north edge.
 */
const [xs, ys] = [0, 1].map((axis) => border.map((point) => point[axis]))
const [west, north] = [Math.min(...xs), Math.min(...ys)]
const [width, depth] = [Math.max(...xs) - west, Math.max(...ys) - north]

/**
 * Expects the start of a day, which is both seed and key. Scatters 36,000 candidates over the day
 * and the box, then keeps those in a strong storm and inside the border. Strength runs from 6 to
 * 96 with one decimal, mostly near the low end, and about 86 in 100 are negative: a first draw of
 * 0.2 gives 6.7 or -6.7.
 */
function strikesOf(start: number) {
  if (!strikes.has(start)) {
    const rng = random(`lightning ${start}`)
    const candidates = Array.from({ length: 36_000 }, () => ({
      at: start + rng() * 24 * hour,
      place: [west + rng() * width, north + rng() * depth] as Point,
      electric: Math.round((6 + rng() ** 3 * 90) * (rng() < 0.86 ? -10 : 10)) / 10,
    }))
    strikes.set(
      start,
      candidates.filter(({ at, place }) => storm(...place, at) > 0.36 && inside(place, border)),
    )
  }
  return strikes.get(start)!
}

export function weatherServices(services: Services) {
  const { get } = endpoints(services).open
  // Looks up the strikes of the day on which startTime falls; both ends of the span are included.
  const strikesBetween = ({ startTime, endTime }: Fields) => {
    const [from, to] = [startTime, endTime].map((text) => new Date(text.trim()).getTime())
    return strikesOf(startOfDay(from)).filter(({ at }) => at >= from && at <= to)
  }

  get('kavoSdgk/equip/getCityWeather', () =>
    okResult(
      [...province.cities, ...province.counties].map((unit) => {
        // The model works in plane coordinates, so the unit's degrees are converted first.
        const { text, coldest, warmest } = forecast(...toPlane([unit.lng, unit.lat]))
        return {
          CITY: unit.place,
          LON: unit.lng,
          // Stations stand outside the towns, whose names are on the map already.
          LAT: unit.lat - 0.13,
          WEATHER12: text,
          TEMPMIN: coldest,
          TEMPMAX: warmest,
          FLAG: unit.level === 'city' ? 1 : 0,
        }
      }),
    ),
  )

  get('kavoSdgk/equip/getWeatherAlert', ({ startTime, endTime }) => {
    const rows = []
    const [from, to] = [startTime.trim(), endTime.trim()]
    // Walks at most 31 days. A bare date sorts before the same date with a clock time, so the day
    // of the end is still included and the one after it stops the loop.
    for (let day = 0; day < 31; day++) {
      const date = timeText(day, startOfDay(new Date(from).getTime()) + hour).slice(0, 10)
      if (date > to) break
      rows.push(...warningsOf(date))
    }
    // Whole days are generated at once, so warnings outside the span, or later than now, are
    // dropped here.
    return okResult(
      rows.filter(({ pub_time }) => pub_time >= from && pub_time <= to && pub_time <= timeText()),
    )
  })

  get('kavoSdgk/equip/getRadarNewTime', () => {
    const last = newest('radar')
    // Newest first, reaching back 114 minutes. The six minutes must equal the radar's step in the
    // picture module, which draws nothing for moments between its steps.
    const times = Array.from({ length: 20 }, (_, index) => last - index * 6 * 60_000)
    return okResult(times.map((at) => ({ create_time: digits(at, 12) })))
  })
  // The type must be one of the picture kinds. It becomes a folder of the path, and storedWeather
  // later finds the kind by that folder.
  get('kavoSdgk/equip/getNewGaowen', ({ type }) => {
    const at = newest(type)
    return okResult([{ create_time: timeText(0, at), pic_path: `/${type}/${picturePath(at)}` }])
  })
  addPictures(services, '/radar/', (key, c) => storedWeather(c, key))
  get('pictures/qxzData/*', (_, c) => storedWeather(c, c.req.path))
  get('kavoSdgk/equip/getTuliRangeGaowen', ({ startTime, endTime }) => {
    const { lowest, highest } = extremes(new Date(startTime).getTime(), new Date(endTime).getTime())
    return okResult([{ min_val: lowest.toFixed(1), max_val: highest.toFixed(1) }])
  })

  get('kavoSdgz/disaster/thunderdisaster/querylightwarn', (fields) => ({
    code: 200,
    data: strikesBetween(fields).map(({ at, place, electric }) => {
      const [longitude, latitude] = toDegrees(place)
      return { longitude, latitude, electric: String(electric), create_time: timeText(0, at) }
    }),
  }))
  get('kavoSdgk/disaster/getLdAlarmRLT', (fields) =>
    okResult(
      strikesBetween(fields).map(({ place, electric }) => {
        const [x, y] = toDegrees(place)
        // Strength without its sign, in steps of eight rounded up: -17.2 becomes 3, and the range
        // is 1 to 12.
        return { x, y, value: Math.ceil(Math.abs(electric) / 8) }
      }),
    ),
  )
}

/**
 * Nested folders for year, month and day, then the hour: 2026/202605/20260501/2026050115.png.
 * storedWeather reads the moment back from the last part.
 */
const picturePath = (at: number) => [4, 6, 8, 10].map((length) => digits(at, length)).join('/') + '.png'
