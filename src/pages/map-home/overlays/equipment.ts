/** Laser cannons, and the devices that melt the ice off the lines. */
import { useReading } from '@/components/loading/reading'
import { lngLat } from '@/map'
import { deicer, deicers, laserCannons, shortConnections, type Deicer, type LaserCannonRow } from './api'
import { cannonIcon, deicerIcon } from './icons'
import type { Stage } from './stage'

/**
 * The labels are shown as they stand, and the order here is the order in the card.
 */
const cannonRows = ({ ssds, model, manufacturer, date, upload_time }: LaserCannonRow) =>
  [
    ['所属地市', ssds],
    ['设备型号', model],
    ['生产厂家', manufacturer],
    ['出厂日期', date],
    ['上报时间', upload_time],
  ] as const

/**
 * A rejected request passes through to the caller, which switches the layer off again.
 */
export async function showCannons(stage: Stage) {
  drawCannons(stage, await laserCannons())
}

/**
 * Draws rows it is given and asks no service, so that a single named cannon can be drawn the same
 * way as the whole list.
 */
export function drawCannons({ map, addLayer, openCard }: Stage, rows: LaserCannonRow[]) {
  addLayer(() =>
    map.addMarkers(rows, {
      at: ({ longitude, latitude }) => lngLat(longitude, latitude),
      icon: cannonIcon,
      onTap(cannon) {
        // The assertion holds because `at` computed the marker's place from the same coordinates.
        map.setView(lngLat(cannon.longitude, cannon.latitude)!)
        openCard({ title: '激光炮信息', rows: cannonRows(cannon) })
      },
    }),
  )
}

const deicerRows = (device: Deicer) =>
  [
    ['装置名称', device.name],
    ['装置类型', device.type],
    ['停放电站', device.tfbdz],
    ['转场电站', device.zcbdz],
    ['建设时间', device.buid_date],
    ['额定容量', device.rl],
    ['覆盖线路', device.fgxl],
    ['闸刀配置', device.zdpz],
    ['融冰线路', device.rbxl],
    ['短接线信息', '查看详情'],
  ] as const

export async function showDeicers({ map, addLayer, openCard, show, withLoading }: Stage) {
  const rows = await withLoading(deicers())
  addLayer(() =>
    map.addMarkers(rows, {
      at: ({ LON, LAT }) => lngLat(LON, LAT),
      icon: deicerIcon,
      cluster: 10,
      onTap({ key_id, LON, LAT }) {
        map.setView(lngLat(LON, LAT)!)
        // The details are requested on the tap, one device at a time, while the card opens without
        // waiting for them.
        const device = useReading(() => deicer(key_id))
        openCard({
          title: '融冰装置信息',
          readings: [device],
          get rows() {
            return deicerRows(device.value ?? { key_id })
          },
          links: {
            // The key has to equal the label of the row in deicerRows that it turns into a link.
            // The connections are requested when the link is followed, not with the card.
            短接线信息: () =>
              show(
                'connections',
                useReading(() => shortConnections(key_id)),
              ),
          },
        })
      },
    }),
  )
}
