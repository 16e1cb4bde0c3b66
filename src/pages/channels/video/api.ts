/** The video cameras: where they are, and the commands that turn them. */
import { platform, type RequestOptions } from '@/app/services/backends'
import type { Fields } from '@/app/services/http'
import type { Level } from '@/app/services/levels'
import { options } from '@/app/services/lookups'

export interface VideoEntry {
  /** The URL of its live stream */
  video: { url: string }
  lineName?: string
  towerNo?: string
  ywdw?: string
  dydj?: string
  /** The text "1" while it is online */
  status?: unknown
  /** The absolute URL of a still picture */
  show_pic?: string
}

const loadOptions = async (path: string, value: string, query?: Fields) =>
  options(await platform.rows(`device/basLine/${path}`, { query }), 'name', value)

type Place = 'unit' | 'voltage' | 'line' | 'tower'

/** A choice does not clear those below it. */
export const videoLevels: Record<Place, Level<Place>> = {
  unit: { label: '运维单位', all: '运维单位', clears: [], load: () => loadOptions('getAllOffice', 'pmsId') },
  voltage: {
    label: '电压等级',
    all: '电压等级',
    clears: [],
    load: ({ unit }) => loadOptions('getDydjSelectByOfficePmsId', 'code', { cityCode: unit.value }),
  },
  line: {
    label: '线路',
    all: '全部线路',
    clears: [],
    load: ({ unit, voltage }) =>
      loadOptions('getLineSelectByOfficePmsIdAndDydj', 'id', { cityCode: unit.value, dydj: voltage.value }),
  },
  tower: {
    label: '杆塔',
    all: '全部杆塔',
    load: ({ line }) => loadOptions('getTowerSelectByLineId', 'id', { lineId: line.value }),
  },
}

export async function videoCameras({ unit, voltage, line, tower }: Record<Place, string>) {
  const rows = await platform.rows<Partial<Record<string, string>>>(
    'device/basLine/getCameraByLineIdOrRunningTowerId',
    {
      query: { cityCode: unit, dydj: voltage, lineId: line, runningTowerId: tower },
    },
  )
  return rows.map(({ value, lineName, towerNo, officeName, dydj, status, show_pic }): VideoEntry => ({
    video: { url: value ?? '' },
    lineName,
    towerNo,
    ywdw: officeName,
    dydj,
    status,
    show_pic,
  }))
}

/** "7" of "http://host/live/7.flv" */
export const cameraIdOf = (url: string) => url.split('/').at(4)?.split('.')[0]

/** Starts a movement, or with `stop` 1 ends it. */
export const ptzcontrol = (cameraid: string, command: string, stop: 0 | 1, requestOptions?: RequestOptions) =>
  platform.ask<{ error?: number | string; errorstring?: string }>('streamingMedia/ptzControlUrl', {
    ...requestOptions,
    app: false,
    json: { type: 'ptzcontrol', cameraid, command, para: 30, stop },
  })
