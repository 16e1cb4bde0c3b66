/** The pictures of the layers' markers. */
import { pin, type Icon } from '@/map'
import IconBolt from 'virtual:icons/ph/lightning-fill?raw'
import IconCloud from 'virtual:icons/ph/cloud-fill?raw'
import IconCloudSun from 'virtual:icons/ph/cloud-sun-fill?raw'
import IconCold from 'virtual:icons/ph/thermometer-cold-fill?raw'
import IconDrone from 'virtual:icons/ph/drone-fill?raw'
import IconFog from 'virtual:icons/ph/cloud-fog-fill?raw'
import IconHail from 'virtual:icons/mdi/weather-hail?raw'
import IconHot from 'virtual:icons/ph/thermometer-hot-fill?raw'
import IconRain from 'virtual:icons/ph/cloud-rain-fill?raw'
import IconRoad from 'virtual:icons/ph/road-horizon-fill?raw'
import IconSnow from 'virtual:icons/ph/cloud-snow-fill?raw'
import IconSnowflake from 'virtual:icons/ph/snowflake-bold?raw'
import IconStorm from 'virtual:icons/ph/cloud-lightning-fill?raw'
import IconSun from 'virtual:icons/ph/sun-fill?raw'
import IconTyphoon from 'virtual:icons/ph/hurricane-fill?raw'
import IconWarning from 'virtual:icons/ph/warning-fill?raw'
import IconWind from 'virtual:icons/ph/wind-bold?raw'
import IconWrench from 'virtual:icons/ph/wrench-fill?raw'
import { laserIcon, patrollerIcons } from '../sheet-requests'

/** Markers of people, equipment and events are drawn to the upper left of their position. */
const withOffset = (icon: Icon): Icon => ({ ...icon, offset: [-17, -26] })
const marker = (colour: string, drawing: string) => withOffset(pin(colour, drawing, [17, 27]))

const svg = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${content}</svg>`
/**
 * The drawing takes its colour and size from the group around it. One coordinate is enough where
 * both margins are equal; sign() passes two, because its plate is taller than wide.
 */
const glyph = (drawing: string, colour: string, size: number, x: number, y = x) =>
  `<g color="${colour}" font-size="${size}" transform="translate(${x} ${y})">${drawing}</g>`

/** A round badge */
const badge = (colour: string, drawing: string) =>
  withOffset({
    picture: svg(
      25,
      25,
      `<circle cx="12.5" cy="12.5" r="11.5" fill="${colour}" stroke="#fff" stroke-width="1.6"/>${glyph(drawing, '#fff', 15, 5)}`,
    ),
    size: [25, 25],
  })

/**
 * withOffset copies the icon, so the one in sheet-requests keeps its own offset.
 */
export const cannonIcon = withOffset(laserIcon)
export const deicerIcon = badge('#0b7173', IconSnowflake)
export const droneIcon = badge('#1560cf', IconDrone)
/**
 * Each call builds a new object; callers fetch it once per layer, not once per marker.
 */
export const patrollerIcon = (kind: '3' | '4' | '5') => withOffset(patrollerIcons[kind])
export const riskIcons = { 1: marker('#a14c00', IconWarning), 2: marker('#bf2625', IconWrench) }
/**
 * The keys are those that showStrikes picks by the sign of the current.
 */
export const strikeIcons = { positive: marker('#bf2625', IconBolt), negative: marker('#6553c8', IconBolt) }

// --- Weather ---------------------------------------------------------------------------------------------------------

const sky = (colour: string, drawing: string): Icon => ({
  picture: svg(17, 17, `<circle cx="8.5" cy="8.5" r="8.5" fill="#fff"/>${glyph(drawing, colour, 15, 1)}`),
  size: [17, 17],
})
const sunny = sky('#f59e0b', IconSun)
/**
 * Kept in a constant because it serves twice: for its own word and as the fallback of skyIcon,
 * where an unknown or missing forecast ends.
 */
const cloudy = sky('#5b8fc7', IconCloudSun)
/**
 * The order is the priority. "多云转晴" holds both 多云 and 晴 and gets the sun, because 晴 stands first;
 * a forecast with both 雨 and 雪 gets the rain.
 */
const skies: [word: string, icon: Icon][] = [
  ['晴', sunny],
  ['多云', cloudy],
  ['阴', sky('#7b8b9c', IconCloud)],
  ['雨', sky('#1560cf', IconRain)],
  ['雪', sky('#2aa5c4', IconSnow)],
]
/** The first word that a forecast holds decides. */
export const skyIcon = (forecast = '') => skies.find(([word]) => forecast.includes(word))?.[1] ?? cloudy

/** A warning sign: a plate in the colour of its level, with what it warns of */
function sign(level: keyof typeof levels, drawing: string): Icon {
  // `levels` is declared further down, which works because sign() is first called by the loop
  // below it. Calling sign() above that declaration would throw at import.
  const [plate, ink] = levels[level]
  return {
    picture: svg(
      17,
      27,
      `<path d="M3.5.7h10a2.8 2.8 0 0 1 2.8 2.8v13a2.8 2.8 0 0 1-2.8 2.8h-2.4L8.5 26l-2.6-6.7H3.5a2.8 2.8 0 0 1-2.8-2.8v-13A2.8 2.8 0 0 1 3.5.7z" ` +
        `fill="${plate}" stroke="${ink}" stroke-width="1.2"/>${glyph(drawing, ink, 13, 2, 3.5)}`,
    ),
    size: [17, 27],
  }
}
/**
 * Each entry is the plate's colour, then the ink for its outline and drawing. Yellow and white
 * plates take dark ink to stay legible.
 */
const levels = {
  蓝色: ['#1565d8', '#ffffff'],
  黄色: ['#ffd21f', '#14212f'],
  橙色: ['#f57c00', '#ffffff'],
  红色: ['#bf2625', '#ffffff'],
  白色: ['#ffffff', '#14212f'],
} as const

/**
 * The names become the first half of the keys in `signs`, so they must match the kind in the key
 * given to getTqyjPic letter for letter.
 */
const kinds: Record<string, string> = {
  暴雪: IconSnow,
  暴雨: IconRain,
  冰雹: IconHail,
  大风: IconWind,
  大雾: IconFog,
  道路结冰: IconRoad,
  高温: IconHot,
  寒潮: IconCold,
  雷电: IconBolt,
  雷雨大风: IconStorm,
  台风: IconTyphoon,
}
/**
 * Built once at import, so each lookup of a key returns the same object.
 */
const signs = new Map<string, Icon>()
// Eleven kinds in four levels make 44 signs; the white typhoon below is the 45th.
for (const [kind, drawing] of Object.entries(kinds)) {
  // White is left out because it exists for typhoons alone; looping over it would give every other
  // kind a white sign too.
  for (const level of ['蓝色', '黄色', '橙色', '红色'] as const)
    signs.set(`${kind}-${level}`, sign(level, drawing))
}
signs.set('台风-白色', sign('白色', IconTyphoon))
// Two warnings use the sign of another, which is how the users know them.
signs.set('暴雪-黄色', signs.get('道路结冰-黄色')!)
// Both replacements have to follow the loop. Before it, get() would find nothing, and the loop
// would then overwrite the entry.
signs.set('大风-黄色', signs.get('大风-橙色')!)

/** The sign of a warning, "台风-白色"; none for other warnings */
export const getTqyjPic = (key: string) => signs.get(key)
