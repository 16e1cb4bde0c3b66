/** Weather warnings, and weather pictures that can be played through the day. */
import dayjs, { type Dayjs } from 'dayjs'
import { shallowRef, watch } from 'vue'
import { GLOBAL } from '@/api/global_variable'
import { day, dateTime, type Moment } from '@/app/services/dates'
import { toast } from '@/app/services/feedback'
import { useReading } from '@/components/loading/reading'
import { lngLat, type Bounds, type Layer } from '@/map'
import { mapInView, sayFailure } from '../context'
import {
  newestPictures,
  radarTimes,
  temperatureRange,
  weatherWarnings,
  type PictureKind,
  type WeatherWarning,
} from './api'
import { getTqyjPic } from './icons'
import { createPlayback } from './playback'
import { gale, radar, rainfall, temperature, type Scale } from './scales'
import type { Stage } from './stage'

/**
 * The view is checked when the message is due, not when the request began, as the user may have
 * moved on meanwhile.
 */
function showError(message: string) {
  if (mapInView()) toast.fail(message)
}

/**
 * Just after midnight this falls on the day before: 00:20 gives 23:20 of yesterday.
 */
const hourBefore = (at: Moment) => dateTime(dayjs(at).subtract(1, 'hour'))
const midnight = () => `${day()} 00:00:00`
/**
 * The text must hold four numbers in the order west, south, east, north, separated by commas.
 */
const parseBounds = (text: string): Bounds => {
  const [west, south, east, north] = text.split(',').map(Number)
  return { west, south, east, north }
}

// --- Warnings -----------------------------------------------------------------------------------------------------------

export function showWarnings(stage: Stage) {
  const { map } = stage
  // Has to be replaced as a whole, as `choose` does: a shallow ref does not react to a change of
  // one of its fields.
  const range = shallowRef({ startTime: midnight(), endTime: `${dateTime()} ` })
  const warnings = useReading(weatherWarnings, { of: () => range.value, failed: '网络异常，请求数据失败' })
  // Without `minutes` the playback cannot play. Its `chooseEnd` calls `choose` once a start has
  // been chosen, and the new range is what `warnings` reads through `of`.
  const playback = createPlayback({
    reading: warnings,
    choose: (startTime, endTime) => (range.value = { startTime, endTime }),
  })
  stage.show('playback', playback)
  playback.setRangeLabels(hourBefore(Date.now()), dateTime())

  let markers: Layer | undefined
  // Old markers and their info window go first, so rows that are missing leave the map empty. The
  // watcher does not run at once, which matters because `showDetails` is only declared further
  // down.
  const stopDrawing = watch(
    () => warnings.value,
    (rows) => {
      // The stage keeps a cleanup for each layer it added, so `remove` is called again on these
      // markers when the stage ends.
      markers?.remove()
      stage.hide('info')
      if (!rows) return
      markers = stage.addLayer(() =>
        map.addMarkers(rows, {
          at: ({ LON, LAT }) => lngLat(LON, LAT),
          icon: ({ alert_type, alert_level }) => getTqyjPic(`${alert_type}-${alert_level}`),
          title: ({ alert_type, alert_level }) => `${alert_type}${alert_level}预警`,
          onTap: showDetails,
        }),
      )
      if (!rows.length) showError('暂无数据')
    },
  )
  stage.onEnd(stopDrawing)

  const showDetails = (warning: WeatherWarning) =>
    stage.show('info', {
      at: lngLat(warning.LON, warning.LAT)!,
      title: '详细信息',
      lines: [
        `发布时间：${warning.pub_time ?? ''}`,
        `发布单位：${warning.pub_unit ?? ''}`,
        `预警类型：${warning.alert_type ?? ''}`,
        `预警等级：${warning.alert_level ?? ''}`,
        `预警内容：${warning.message ?? ''}`,
      ],
      corner: 'top-left',
    })
}

// --- Pictures -----------------------------------------------------------------------------------------------------------

/** The map leaves a picture out that fails, which would look like fine weather. */
const checkPicture = (address: string) =>
  new Promise((resolve, reject) =>
    Object.assign(new Image(), { onload: resolve, onerror: reject, src: address }),
  )

function showPictures(
  stage: Stage,
  box: string,
  minutes: 6 | 60,
  scale: Scale,
  address: (at: Dayjs) => string,
) {
  // `addLayer` returns nothing once the stage has ended, so this must run before the caller awaits
  // anything, as both callers do.
  const picture = stage.addLayer(() => stage.map.addPicture(parseBounds(box)))!
  const shown = shallowRef<string>()
  // An address takes the path from `show` through `shown` to this reading, which puts it on the
  // map and loads it once more to learn whether it fails. Setting an equal address triggers
  // nothing: at a pace of 2000 a tick moves half a step, `seek` rounds down, and the picture is
  // requested once for both ticks.
  const reading = useReading(
    (wanted: string) => {
      picture.setAddress(wanted)
      return checkPicture(wanted)
    },
    { of: () => shown.value, failed: '此时的图片未能显示' },
  )
  const show = (wanted: string) => (shown.value = wanted)
  const playback = createPlayback({ minutes, scale, reading, show: (at) => show(address(at)) })
  stage.show('playback', playback)
  // Without this the timer would go on ticking after the layer is turned off.
  stage.onEnd(playback.stop)
  return { show, playback }
}

function radarAddress(at: Dayjs) {
  const path = `/radar/${at.format('YYYYMMDD')}/RADAR_${at.format('YYYYMMDDHHmm')}_0.png`
  const { ldhbURL, radarPictures, radarDiskPath } = GLOBAL
  return `${ldhbURL}imagePath=${radarPictures}/static1${path}&transfer_oss=1&disk_path=${radarDiskPath}/dispatch${path}`
}

export async function showRadar(stage: Stage) {
  const { show, playback } = showPictures(stage, GLOBAL.radarBox, 6, radar, radarAddress)
  const times = await radarTimes()
  // `show` and `addLayer` check for the end themselves, but the messages below do not.
  if (stage.ended()) return

  // A failed request and an empty list both leave `first` undefined; the message below tells them
  // apart by `times`. `latest` is then an invalid date, which is not used because the function
  // returns before.
  const [first] = times ?? []
  const latest = dayjs(String(first?.create_time).replace(/^(....)(..)(..)(..)(..).*/, '$1-$2-$3 $4:$5'))
  // A short list is played up to the picture before the newest.
  const end = first ? latest.subtract(times!.length < 10 ? 6 : 0, 'minute') : dayjs()
  // Playing begins an hour before the end: with an end of 08:00 that is 07:00, step 70 of six
  // minutes. With 00:30 it would be step -5, which `load` raises to 0.
  const range = { startTime: midnight(), endTime: dateTime(end), beforeOneHour: hourBefore(end) }
  playback.load(range)
  playback.setRangeLabels(range.startTime, range.endTime)
  if (!first) return showError(times ? '暂无数据' : '网络错误，请求数据失败')
  // Must follow `load`, which sets the number of steps that the playhead is clamped to and also
  // clears the parked mark. The newest picture shows until playing jumps back to the start step.
  playback.parkAt(dateTime(latest))
  show(radarAddress(latest))
}

/** Temperature, gales or rainfall, a picture an hour */
async function showHours(stage: Stage, type: PictureKind, scale: Scale) {
  const baseUrl = `${GLOBAL.weatherPictures}/qxzData`
  const { show, playback } = showPictures(
    stage,
    GLOBAL.weatherBox,
    60,
    scale,
    (at) => `${baseUrl}/${type}/${at.format('YYYY/YYYYMM/YYYYMMDD/YYYYMMDDHH')}.png`,
  )
  const startTime = midnight()
  const rows = await newestPictures(type, {
    startTime,
    endTime: type === 'jyPics' ? dateTime() : `${dateTime()} `,
  })
  if (stage.ended()) return

  // The last picture is the one that is shown; the first row tells how far the day has come.
  const [first, shown] = [rows?.[0], rows?.at(-1)]
  const endTime = dateTime(first?.create_time)
  // An empty answer still sets the range. After a failure only `gwPics` gets one.
  if (rows || type === 'gwPics') playback.load({ startTime, endTime })
  if (shown) {
    playback.setRangeLabels(startTime, endTime)
    playback.parkAt(dateTime(shown.create_time))
    show(`${baseUrl}${shown.pic_path}`)
  } else if (type === 'gwPics') {
    // Without any row only `gwPics` gets labels. The other kinds keep the placeholders, at which
    // `tick` asks for a time range instead of playing.
    playback.setRangeLabels(startTime, hourBefore(endTime))
    if (rows) showError('暂无数据')
  }
  if (!rows) showError('网络异常，获取数据失败')
  if (type !== 'gwPics') return
  // Comes last, so that the picture does not wait for its colours. With 3 and 21 as the extremes,
  // the scale gets ten colours with marks from 2 to 22.
  const range = await temperatureRange({ startTime, endTime }).catch(sayFailure)
  if (range) playback.state.scale = temperature(Number(range.min_val), Number(range.max_val))
}

/**
 * Called without values, `temperature` gives a scale without colours, which stands until
 * `showHours` knows the extremes.
 */
export const showTemperature = (stage: Stage) => showHours(stage, 'gwPics', temperature())
export const showGales = (stage: Stage) => showHours(stage, 'dfPics', gale)
export const showRainfall = (stage: Stage) => showHours(stage, 'jyPics', rainfall)
