/*
 * Hands the channel routes to the shared screen check, with the query or record that eight of them
 * are opened with. The device and the channel come from the sandbox data rather than being made up
 * here.
 */
import { channels } from '@sandbox/areas/channels/state'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'
import { videoEntry } from './testing'
import { deviceOf } from '@/testing'

everyScreen(routes, () => {
  const { id, code, name, line } = deviceOf('010')
  // Spread into two queries below, which differ in `enterType` alone.
  const device = { equip_name: name, key_id: id, alarm_state: '0' }
  const channel = channels[0].name
  return {
    percepDeatil: { record: { equip_id: id, equip_code: code, equip_name: name } },
    videoDetail: { record: videoEntry(), unhurried: true },
    channelAlarm: { query: { mjtd_name: channel } },
    channelVisual: { query: { mjtd_name: channel } },
    channelDetails: { query: { mjtdName: channel } },
    channelcanseeDetail: { as: 'admin', query: { lineId: line.id, lineName: line.fullName } },
    equipmentlistPic: { query: { ...device, enterType: '3' } },
    historyList: { query: { ...device, enterType: '1' } },
  }
})
