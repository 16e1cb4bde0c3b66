import { pin, type MarkerOptions, type LngLat } from '@/map'
import IconTower from 'virtual:icons/mdi/transmission-tower?raw'

/** The offset that centres a label below an icon of this width */
export const below = (width: number, down: number): [number, number] => [-width / 2 - 26, down]

/**
 * Where a tower is registered: the middle of the disc is the place, so that it can be compared with the tip of a pin to
 * the metre.
 */
export const towerMark: MarkerOptions<LngLat | null> = {
  at: (place) => place,
  icon: {
    picture:
      '<svg xmlns="http://www.w3.org/2000/svg" width="23" height="35">' +
      `${pin('#55657a', IconTower, [20, 20]).picture}</svg>`,
    size: [23, 35],
    offset: [-10, -10],
  },
  title: () => '杆塔位置',
  label: () => '杆塔位置',
  labelOffset: below(26, 11),
}
