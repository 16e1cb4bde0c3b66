/** Hidden dangers and defects of this month: as points with a card, and as a heat map. */
import { toast } from '@/app/services/feedback'
import { pictureUrl } from '@/app/services/pictures'
import { viewPictures } from '@/components/pictures/picture-viewer'
import { useReading } from '@/components/loading/reading'
import { lngLat } from '@/map'
import { risk, riskHeat, riskPictures, riskPlaces, type Risk, type RiskType, type StoredPicture } from './api'
import { drawHeat } from './heat'
import { riskIcons } from './icons'
import type { Stage } from './stage'

/**
 * Turns a list of names into a lookup by one-based code: `status('2')` reads index 1 and gives
 * 已闭环. A missing or unknown code gives undefined, so the order of the names must match the codes.
 */
const codes = (names: string) => {
  const list = names.split(' ')
  return (code?: string) => list[Number(code) - 1]
}
const kind = codes('隐患 缺陷')
const status = codes('未闭环 已闭环 误报')
const level = codes('一般 严重 危急')
const repair = codes('带电作业 停电检修 日常检修')
const control = codes('机构管控 工区管控')
const source = codes('人工巡视 机器人巡视 护线员发现 无人机巡视 带电检测')

/**
 * Also called before anything has arrived, with an empty `found` and no `pictures`: all labels are
 * there at once and the values stay undefined. A picture count of 0 therefore means an answer
 * without pictures, not one that is still awaited.
 */
const riskRows = (found: Risk, pictures?: Record<'found' | 'handled', StoredPicture[]>) =>
  [
    ['风险类型', kind(found.danger_record_type)],
    ['发生线路', found.xlmc],
    ['发生杆塔', found.gtbh],
    ['发现人', found.emp_name],
    ['发现时间', found.findtime],
    ['风险描述', found.desc],
    ['风险状态', status(found.status)],
    ['风险等级', level(found.danger_level)],
    ['检修类型', repair(found.check_type)],
    ['整改方式', control(found.report)],
    ['设备类型', found.device_type],
    ['输电设施', found.device],
    ['消缺时间', found.endtime],
    ['发生位置', found.position],
    ['处理结果', found.deal_result],
    ['发现方式', source(found.data_source)],
    ['上报图片', pictures?.found.length],
    ['处理图片', pictures?.handled.length],
  ] as const

/**
 * The type is bound first; the function that comes back runs with the stage of the layer that is
 * turned on.
 */
export const showPoints =
  (type: RiskType) =>
  async ({ map, addLayer, openCard, withLoading }: Stage) => {
    // The layer may be turned off during this wait. `addLayer` checks for that, so late places are
    // dropped without a test here.
    const places = await withLoading(riskPlaces(type))
    addLayer(() =>
      map.addMarkers(places, {
        at: ({ LON, LAT }) => lngLat(LON, LAT),
        icon: riskIcons[type],
        cluster: 10,
        onTap({ key_id, LON, LAT }) {
          map.setView(lngLat(LON, LAT)!)
          // The two responses fill different rows, each as it arrives.
          const found = useReading(() => risk(key_id, type))
          const pictures = useReading(() => riskPictures(key_id))
          openCard({
            title: `${kind(type)}信息`,
            readings: [found, pictures],
            // A getter, so that each reading of the rows takes in what has arrived by then.
            // `openCard` adds its key to this same object; spreading the card into a new one would
            // freeze the rows as they were at that moment.
            get rows() {
              return riskRows(found.value ?? {}, pictures.value)
            },
            links: {
              // The keys must equal the labels in `riskRows`, since links are found by label.
              上报图片: () => void goYhqxPointImg(pictures.value?.found),
              处理图片: () => void goYhqxPointImg(pictures.value?.handled),
            },
          })
        },
      }),
    )
  }

async function goYhqxPointImg(pictures: StoredPicture[] = []) {
  // Pictures that have not arrived count as an empty list here, so an early tap gets this message
  // too.
  if (!pictures.length) return toast('未加载到图片')
  await viewPictures(
    pictures.map(({ imageURI }) => pictureUrl.path(imageURI)),
    {
      save: true,
      caption: (index) => `${pictures[index].equip_name ?? ''}\n${pictures[index].create_time ?? ''}`,
    },
  )
}

/** All points weigh the same: one shows, and where some lie close together the colour rises. */
const weight = 7

export const showHeat = (type: RiskType) => (stage: Stage) =>
  drawHeat(stage, riskHeat(type), () => weight, {
    0.5: 'rgb(166,243,209)',
    0.7: 'rgb(149,247,101)',
    0.9: 'rgb(248,251,61)',
    1: 'rgb(255,160,34)',
  })
