/** A phone that has recorded one patrol without a connection, and its shell's responses. */
import { day } from '@/app/services/dates'
import { jpeg } from '.'

/** Each photo ends in its own number, after the picture. */
export const pictureOf = (number: number) => btoa(String.fromCharCode(...jpeg(), number))

/** Each of its patrols has these `photos`. The phone hands over the patrols in pages of one, and `known` photos of each. */
export function recordingPhone({ patrols: count = 1, photos = 3, known = Infinity, on = day() } = {}) {
  // The handlers below read and change these same objects, so a status set by one call shows in
  // the next answer.
  const patrols = Array.from({ length: count }, (_, index) => ({
    ins_id: `p${index + 1}`,
    ins_line_id: 'L014',
    ins_line_name: '500kV云临线',
    ins_tower_id: `L014-00${index + 5}`,
    ins_tower_name: `#00${index + 5}`,
    ins_recode_type: '9',
    ins_record_createtime: `${on} 09:30:00`,
    ins_recode_dec: '无异常',
    ins_status: 0,
    longitude: '110.7',
    latitude: '31.2',
    signInAddress: '云汉市',
  }))
  // `pic_id` runs on across patrols: with three photos each, the second patrol's are 4, 5 and 6.
  // The number within the picture starts again at 1 for each patrol.
  const pictures = patrols.flatMap(({ ins_id, ins_tower_name }, nth) =>
    Array.from({ length: photos }, (_, index) => ({
      pic_id: nth * photos + index + 1,
      pic_ins_id: ins_id,
      pic_url: pictureOf(index + 1),
      line_name: '500kV云临线',
      tower_name: ins_tower_name,
      signInAddress: index ? '云汉市' : 'undefined',
      create_time: `${on} 09:31:00`,
      pic_status: 0,
    })),
  )
  const json = (data: unknown) => JSON.stringify({ data })
  // Filters anew at each call, so a patrol whose status has changed moves from one list to the
  // other. Times are compared as text, which needs bounds written like `ins_record_createtime`.
  const records =
    (status: number) =>
    ([page, start, end]: [number, string, string]) => {
      const listed = patrols.filter(
        ({ ins_status, ins_record_createtime: time }) =>
          ins_status === status && start <= time && time <= end,
      )
      // Pages count from 0, and one past the end gives an empty list.
      return json(
        listed.slice(page, page + 1).map((patrol) => {
          const own = pictures.filter(({ pic_ins_id }) => pic_ins_id === patrol.ins_id)
          const uploaded = own.filter(({ pic_status }) => pic_status).length
          // The counts ignore `known`: with `photos` 3, `known` 2 and nothing uploaded, `failImg`
          // is 3 while the photo list holds 2.
          return {
            ...patrol,
            ...(status ? { ins_pic_numone: photos } : { sussessImg: uploaded, failImg: photos - uploaded }),
          }
        }),
      )
    }
  // Uploaded photos stay listed, told apart only by their `pic_status`.
  const photosOf = ([ids, start, end]: [string[], string, string]) =>
    json(
      pictures
        .filter(({ pic_ins_id }) => ids.includes(pic_ins_id))
        .slice(0, known)
        .filter(({ create_time }) => start <= create_time && create_time <= end),
    )
  const answers: Record<string, unknown> = {
    'OfflinePlugin.recodeList': records(0),
    'OfflinePlugin.recodeListDown': records(1),
    'OfflinePlugin.photoList': photosOf,
    'OfflinePlugin.photoListDown': photosOf,
    'OfflinePlugin.updataRecodeStatus': ([, id]: [string, string]) => {
      for (const patrol of patrols) if (patrol.ins_id === id) patrol.ins_status = 1
    },
    'OfflinePlugin.updataImgStatus': ([, ids]: [string, number[]]) => {
      // The ids must be numbers, since `includes` doesn't match "1" with 1.
      for (const picture of pictures) if (ids.includes(picture.pic_id)) picture.pic_status = 1
    },
  }
  // These are the live objects: changing one in a test changes later answers.
  return { answers, patrol: patrols[0], patrols, pictures }
}
