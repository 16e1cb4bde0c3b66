/*
 * Supplies what the patrol screens need in order to open in the shared test of every screen:
 * queries, records, the user and the phone's answers. The data is taken from the sandbox world, so
 * that ids handed to a screen match what the sandbox knows.
 */
import { positionsOf } from '@sandbox/areas/patrol/state'
import { plansOf } from '@sandbox/areas/patrol-plans/state'
import { beanOf } from '@/app/services/bean'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import { recordingPhone } from '@/testing/recording-phone'
import routes from './routes'

everyScreen(routes, () => {
  const [{ id, tower, person, at, lng, lat }] = positionsOf(world).proposals
  const line = world.province.line(tower.lineId)!
  // The `!` only quiets the type check: without a plan of type '4' in the world, reading its id
  // below throws.
  const protection = plansOf(world).find(({ planType }) => planType === '4')!
  const plan = {
    id: protection.id,
    voltageGrade: protection.line.voltage.code,
    voltageGradeName: protection.line.voltage.name,
    lineId: protection.line.id,
    lineName: protection.line.fullName,
    powerGradeName: '一级保电',
    tourContent: '每日巡视两次，重点检查通道内的施工。',
  }
  const scanned = {
    dydj: line.voltage.code,
    dydjmc: line.voltage.name,
    ssxl: line.id,
    xlmc: line.fullName,
    obj_ID: tower.id,
    gtbh: tower.number,
  }
  // `lng` and `lat` are where the tower stands now, `longitude` and `latitude` the proposed
  // position; swapping the pairs would reverse the correction.
  const proposal = {
    id,
    towerId: tower.id,
    lineName: line.fullName,
    towerName: tower.number,
    applyUserName: person.name,
    createDateStr: at,
    lng: tower.lng,
    lat: tower.lat,
    longitude: lng,
    latitude: lat,
  }
  // Keyed by screen. The plan travels in the address as a bean, whereas the scanned tower and the
  // proposal are handed over as records.
  return {
    QuickInspection: { query: { entryType: '1', bean: beanOf(plan) } },
    spectionUp: { query: { type: '0' }, record: scanned },
    materialObject: { unhurried: true },
    seePdf: { unhurried: true },
    lineScanResult: { query: { id: line.id } },
    towerScanResult: { query: { id: tower.id } },
    offLineUpload: { local: true, shell: recordingPhone().answers },
    towerListView: { query: { lineId: line.id } },
    PositionCorrection: { filling: { elsewhere: true } },
    standardCheck: { as: 'chenli' },
    checkDetail: { as: 'admin', record: proposal, filling: { elsewhere: true } },
  }
})
