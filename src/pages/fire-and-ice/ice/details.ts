/** What a report's sheet reads and shows, by where the report was made and who keeps it. */
import { pictureUrl } from '@/app/services/pictures'
import { withUnit, type RowOf } from '@/components/records/rows'
import { observation, stationReport, towerReport, type IceReportDetail } from './api'

export interface Details {
  read(id: string): Promise<IceReportDetail | undefined>
  rows: RowOf<IceReportDetail>[]
  /** The field with the pictures, the address of one, and what follows their heading */
  pictures: string
  address(entry: string): string
  counted(pictures: number): string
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
  counted: (pictures) => `(${pictures}张)`,
}

export const atObservedStation: Details = {
  ...atStation,
  read: observation.stationReport,
  address: (entry) => entry,
  counted: () => '',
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
  counted: String,
}
