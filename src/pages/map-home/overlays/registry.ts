/**
 * The layers over the map. Each is one entry: what it draws, and what may stay on the map beside it.
 *
 * Layers of one topic exclude each other. Turning a layer on clears every other topic that its entry does not name in
 * `beside`, so that the map shows one subject at a time.
 */
import { GLOBAL } from '@/api/global_variable'
import * as equipment from './equipment'
import * as legends from './legends'
import type { Legend } from './legends'
import * as lightning from './lightning'
import * as people from './people'
import * as risks from './risks'
import type { Stage } from './stage'
import * as weather from './weather'

export const topics = [
  'zoning',
  'cannons',
  'deicers',
  'weather',
  'drones',
  'patrollers',
  'riskPoints',
  'riskHeat',
  'strikes',
  'strikeHeat',
] as const
export type Topic = (typeof topics)[number]

export interface Overlay {
  label: string
  topic: Topic
  draw(stage: Stage): unknown
  beside?: readonly Topic[]
  /** Offers the arrow that leads back to the main menu, as weather layers always do */
  arrow?: boolean
}

const lightningTopics = ['strikes', 'strikeHeat'] as const

// --- Zoning maps of the map server -----------------------------------------------------------------------------------

/** The server wants the Chinese texts of its filters as GBK bytes, each taken for a letter: they are sent unchanged. */
const editions = {
  wind30: '&CQL_FILTER=YEARINFO%3D%272019%C3%84%C3%AA30%C3%84%C3%AA%C3%92%C2%BB%C3%93%C3%B6%27',
  wind50: '&CQL_FILTER=YEARINFO%3D%272019%C3%84%C3%AA50%C3%84%C3%AA%C3%92%C2%BB%C3%93%C3%B6%27',
  wind100: '&CQL_FILTER=YEARINFO%3D%272019%C3%84%C3%AA100%C3%84%C3%AA%C3%92%C2%BB%C3%93%C3%B6%27',
  nests: '&CQL_FILTER=YEARINFO%3D%272016%C3%84%C3%AA%C3%84%C3%B1%C2%B3%C2%B2%27',
  droppings: '&CQL_FILTER=YEARINFO%3D%272016%C3%84%C3%AA%C3%84%C3%B1%C2%B7%C3%A0%27',
}

const zoning = (label: string, layer: string, legend: Legend, filter = ''): Overlay => ({
  label,
  topic: 'zoning',
  draw({ addLayer, show, map }) {
    addLayer(() =>
      map.addWms(`${GLOBAL.geoServerURL}/gorv/wms?version=1.1.0&layers=gorv:${layer}${filter}&styles=`),
    )
    show('legend', legend)
  },
})

// --- All of them, as the layer chooser groups them -------------------------------------------------------------------

/** The weather layer that counts as on while no other is */
export const forecast: Overlay = { label: '天气预报', topic: 'weather', draw() {} }
export const warnings: Overlay = { label: '天气预警', topic: 'weather', draw: weather.showWarnings }

export const groups: { title: string; overlays: Overlay[] }[] = [
  {
    title: '电力专题图',
    overlays: [
      zoning('冰区（30年）', 'ice_30', legends.ice),
      zoning('冰区（50年）', 'ice_50', legends.ice),
      zoning('冰区（100年）', 'ice_100', legends.ice),
      zoning('风区（30年）', 'wind', legends.wind, editions.wind30),
      zoning('风区（50年）', 'wind', legends.wind, editions.wind50),
      zoning('风区（100年）', 'wind', legends.wind, editions.wind100),
      zoning('鸟巢', 'bird', legends.birds, editions.nests),
      zoning('鸟粪', 'bird', legends.birds, editions.droppings),
      { ...zoning('舞动', 'wave', legends.galloping), beside: lightningTopics },
      zoning('雷区', 'thumder', legends.lightning),
      zoning('污区', 'pollutions', legends.pollution),
    ],
  },
  {
    title: '运检装备',
    overlays: [
      { label: '激光炮', topic: 'cannons', arrow: true, draw: equipment.showCannons },
      {
        label: '融冰装置',
        topic: 'deicers',
        arrow: true,
        beside: lightningTopics,
        draw: equipment.showDeicers,
      },
    ],
  },
  {
    title: '气象专题图',
    overlays: [
      forecast,
      warnings,
      { label: '雷达回波', topic: 'weather', draw: weather.showRadar },
      { label: '温度分布', topic: 'weather', draw: weather.showTemperature },
      { label: '大风分布', topic: 'weather', draw: weather.showGales },
      { label: '降雨分布', topic: 'weather', draw: weather.showRainfall },
    ],
  },
  {
    title: '巡检',
    overlays: [
      { label: '无人机', topic: 'drones', arrow: true, draw: people.showDrones },
      { label: '专业护线员', topic: 'patrollers', arrow: true, draw: people.showPatrollers('3') },
      { label: '属地护线员', topic: 'patrollers', arrow: true, draw: people.showPatrollers('4') },
      { label: '群众护线员', topic: 'patrollers', arrow: true, draw: people.showPatrollers('5') },
      { label: '隐患点', topic: 'riskPoints', draw: risks.showPoints('1') },
      { label: '隐患热力图', topic: 'riskHeat', draw: risks.showHeat('1') },
      { label: '缺陷点', topic: 'riskPoints', draw: risks.showPoints('2') },
      { label: '缺陷热力图', topic: 'riskHeat', draw: risks.showHeat('2') },
      {
        label: '雷击点',
        topic: 'strikes',
        beside: ['riskPoints', 'strikeHeat'],
        draw: lightning.showStrikes,
      },
      { label: '雷击热力图', topic: 'strikeHeat', beside: ['riskHeat', 'strikes'], draw: lightning.showHeat },
    ],
  },
]
