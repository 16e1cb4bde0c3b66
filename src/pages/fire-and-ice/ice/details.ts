/** What `ReportSheet` loads and shows for each source of ice reports. */
import { pictureUrl } from '@/app/services/pictures'
import { withUnit, type RowOf } from '@/components/records/rows'
import { observation, stationReport, towerReport, type IceReportDetail } from './api'

export interface Details {
  read(id: string): Promise<IceReportDetail | undefined>
  rows: RowOf<IceReportDetail>[]
  /** The field that lists the pictures */
  pictures: string
  /** Returns the URL of one entry of that list. */
  address(entry: string): string
  /** Returns the text after the pictures' heading. */
  countLabel(pictures: number): string
  /** A tap shows that one picture only. */
  alone?: boolean
}

const units = ['', '°C', '%', 'm/s', '风']
const weatherIn =
  (...fields: string[]) =>
  (report: IceReportDetail) =>
    fields.map((field, index) => withUnit(report[field], units[index])).join()

export const atStation: Details = {
  read: stationReport,
  rows: [
    ['运维单位', 'MAINTENANCE_UNIT'],
    ['线路名称', 'LINENAME'],
    ['上报时间', 'METEDATE'],
    ['有无模拟导线', 'ISMONILINE'],
    ['冰重计算冰厚', 'ICE_WEIGHT_CALCULATION'],
    ['长短计算冰厚', 'LENGTH_DIAMETER'],
    ['覆冰状态', 'ICESTATUS'],
    ['天气', weatherIn('WEATHER', 'TEMP', 'HUMIDITY', 'WINDSPEED', 'WINDDIRE')],
    ['线路状况', 'RUNLINE_SITUATION'],
  ],
  pictures: 'PIC_URL',
  address: pictureUrl.path,
  countLabel: (pictures) => `(${pictures}张)`,
}

export const atObservedStation: Details = {
  ...atStation,
  read: observation.stationReport,
  address: (entry) => entry,
  countLabel: () => '',
  alone: true,
}

export const atTower: Details = {
  read: towerReport,
  rows: [
    ['运维单位', 'unit'],
    ['线路名称', 'lineName'],
    ['上报时间', 'metedate'],
    ['覆冰状态', 'icestatus'],
    ['天气', weatherIn('weather', 'temp', 'humidity', 'windspeed', 'winddire')],
    ['线路状况', 'remark'],
  ],
  pictures: 'pic_url',
  address: (entry) => entry,
  countLabel: String,
  alone: true,
}
