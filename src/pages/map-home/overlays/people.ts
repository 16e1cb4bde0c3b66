/** The patrollers who are online today, and the drones. */
import { dateTime } from '@/app/services/dates'
import { open } from '@/app/services/navigation'
import { useReading } from '@/components/loading/reading'
import { lngLat } from '@/map'
import { patrollerKinds } from '../api'
import { sayFailure } from '../context'
import {
  planePlaces,
  planes,
  patroller,
  patrollersToday,
  type Plane,
  type PlanePlace,
  type Patroller,
} from './api'
import { droneIcon, patrollerIcon } from './icons'
import type { Stage } from './stage'

/**
 * A failed list of drones rejects and switches the layer off; a failure of one drone's places is
 * only reported.
 */
export async function showDrones({ map, addLayer, openCard, withLoading }: Stage) {
  // Adds a layer per drone, as its places arrive, so a slow one doesn't hold up the rest.
  async function showPlane({ value, text }: Plane) {
    const places = await planePlaces(value)
    addLayer(() =>
      map.addMarkers(places, {
        at: ({ jd, wd }) => lngLat(jd, wd),
        icon: droneIcon,
        // The pilot's name comes from the drone's entry in the list, not from the place.
        title: () => text,
        onTap(place) {
          map.setView(lngLat(place.jd, place.wd)!)
          openCard({ title: '无人机信息', rows: planeRows(text, place) })
        },
      }),
    )
  }
  // Not awaited on purpose: the requests run side by side, and each has its own catch, without
  // which a failure would be an unhandled rejection.
  for (const plane of await withLoading(planes())) showPlane(plane).catch(sayFailure)
}

/**
 * Whatever is not listed counts as flying, a missing state included: -1 gives 停机, 0 gives 开机, 2
 * gives 起飞.
 */
const flightStates: Record<string, string> = { '-1': '停机', 0: '开机' }
const planeRows = (pilot: string, { isFlying, tasktype, createtime }: PlanePlace) =>
  [
    ['飞手', pilot],
    ['当前状态', flightStates[isFlying] ?? '起飞'],
    ['任务类型', tasktype],
    ['上报时间', createtime ? dateTime(createtime) : ''],
  ] as const

/**
 * Takes both the row behind a marker and the fuller record, whichever is there; an unknown kind
 * gives an undefined value.
 */
const patrollerRows = (person: Patroller) =>
  [
    ['人员姓名', person.emp_name],
    ['所属单位', person.group_name],
    ['定位时间', person.locate_time],
    ['人员类型', patrollerKinds[person.ydxj_type ?? '']],
    ['联系方式', person.mobile_number],
    ['详细地址', person.location_detail],
  ] as const

/** Patrollers of one kind */
export const showPatrollers =
  (kind: '3' | '4' | '5') =>
  async ({ map, addLayer, openCard, withLoading }: Stage) => {
    // The answer holds patrollers of all kinds, so each switch requests the list and filters it.
    // The kind may come as a number or as text, hence the comparison as text.
    const people = await withLoading(patrollersToday())
    addLayer(() =>
      map.addMarkers(
        people.filter(({ ydxj_type }) => String(ydxj_type) === kind),
        {
          at: ({ longitude, latitude }) => lngLat(longitude, latitude),
          icon: patrollerIcon(kind),
          cluster: 10,
          onTap(place) {
            map.setView(lngLat(place.longitude, place.latitude)!)
            const person = useReading(() => patroller(place))
            openCard({
              title: '护线员信息',
              readings: [person],
              // Shows the marker's own row until the details arrive, and keeps it if they don't.
              // The replay works in the meantime too, since spreading an undefined value adds
              // nothing.
              get rows() {
                return patrollerRows(person.value ?? place)
              },
              action: {
                text: '轨迹回放',
                // The details don't say whose they are.
                run: () => void open('replay', { record: { ...person.value, ...place } }),
              },
            })
          },
        },
      ),
    )
  }
