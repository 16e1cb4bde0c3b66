/** A phone that has recorded one patrol without a connection, and its shell's responses. */
import { day } from '@/app/services/dates'
import { jpeg } from '.'

/** Each photo ends in its own number, after the picture. */
export const pictureOf = (number: number) => btoa(String.fromCharCode(...jpeg(), number))

/** `known` of its `photos` were taken on the days that are queried. */
export function recordingPhone({ photos = 3, known = 3, on = day() } = {}) {
  const patrol = {
    ins_id: 'p1',
    ins_line_id: 'L014',
    ins_line_name: '500kV云临线',
    ins_tower_id: 'L014-005',
    ins_tower_name: '#005',
    ins_recode_type: '9',
    ins_record_createtime: `${on} 09:30:00`,
    ins_recode_dec: '无异常',
    ins_status: 0,
    longitude: '110.7',
    latitude: '31.2',
    signInAddress: '云汉市',
  }
  const pictures = Array.from({ length: photos }, (_, index) => ({
    pic_id: index + 1,
    pic_ins_id: 'p1',
    pic_url: pictureOf(index + 1),
    line_name: '500kV云临线',
    tower_name: '#005',
    signInAddress: index ? '云汉市' : 'undefined',
    create_time: `${on} 09:31:00`,
    pic_status: 0,
  }))
  const json = (data: unknown) => JSON.stringify({ data })
  const records =
    (status: number) =>
    ([, start, end]: string[]) => {
      const uploaded = pictures.filter(({ pic_status }) => pic_status).length
      const counts = status
        ? { ins_pic_numone: photos }
        : { sussessImg: uploaded, failImg: photos - uploaded }
      const { ins_status, ins_record_createtime: time } = patrol
      return json(ins_status === status && start <= time && time <= end ? [{ ...patrol, ...counts }] : [])
    }
  const answers: Record<string, unknown> = {
    'OfflinePlugin.recodeList': records(0),
    'OfflinePlugin.recodeListDown': records(1),
    'OfflinePlugin.photoList': () => json(pictures.slice(0, known)),
    'OfflinePlugin.photoListDown': () => json(pictures),
    'OfflinePlugin.updataRecodeStatus': () => {
      patrol.ins_status = 1
    },
    'OfflinePlugin.updataImgStatus': ([, ids]: [string, number[]]) => {
      for (const picture of pictures) if (ids.includes(picture.pic_id)) picture.pic_status = 1
    },
  }
  return { answers, patrol, pictures }
}
