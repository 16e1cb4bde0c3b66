/*
 * Keeps the ledger of crossings: searching, reading, saving and deleting them, and managing their
 * photos. Handlers that work on one crossing are wrapped by `withCrossing`, which finds it or
 * refuses before they run. They change the world's crossings in place, so the next request sees
 * the result. A photo has two halves, the picture in the shared store and an entry at the
 * crossing, linked by a key.
 */
import { endpoints, dayText, ok, paged, refused, type Fields, type Services, type World } from '../../kit'
import { province } from '../../province'
import { addDictionary } from '../common/dictionary'
import { picturesOf } from '../common/state'
import {
  camerasOf,
  cityOf,
  crossedObjects,
  crossingsOf,
  nameIn,
  tensionForms,
  voltageOf,
  type Crossing,
  type Saved,
} from './state'

const photosIn = ({ photos }: Crossing, group: string) => photos.filter(({ type }) => type === group)

/**
 * The saved codes stay as they are and the names are put beside them, so a form can send the codes
 * back. A name whose code leads nowhere is null.
 */
const wholeRecord = (crossing: Crossing) => {
  const { id, saved } = crossing
  return {
    id,
    use_flag: 1,
    ...saved,
    city: cityOf(crossing)?.name ?? null,
    county: province.counties.find(({ pmsId }) => pmsId === saved.county_id)?.name ?? null,
    group: province.unit(saved.group_id)?.name ?? null,
    voltage_name: voltageOf(crossing)?.name ?? null,
    cross_type_name: nameIn(crossedObjects, saved.cross_type),
    wpCount: camerasOf(crossing).length,
    qjCount: photosIn(crossing, '2').length,
    smallCount: photosIn(crossing, '1').length,
    bigCount: photosIn(crossing, '0').length,
  }
}

/** These arrive encoded once more than the rest of the form. */
const encodedTwice = ['line', 'voltage_code', 'conductor_type', 'cross_article']

/** The ledger of crossings, with their photos and their cameras. */
export function records(services: Services, world: World) {
  addDictionary(services, '123', tensionForms)
  addDictionary(services, '124', crossedObjects)
  const { get, post, both } = endpoints(services, '/kavoSdgz/tripleSpan')
  const all = () => crossingsOf(world)

  /** Wraps a handler: looks up the crossing whose id is in the field `key`, or refuses. */
  const withCrossing =
    (key: string, handler: (crossing: Crossing, fields: Fields) => unknown) => (fields: Fields) => {
      const crossing = all().find(({ id }) => id === fields[key])
      return crossing ? handler(crossing, fields) : refused('跨越点不存在')
    }

  get('page', (fields) => {
    const found = all().filter((crossing) => {
      const { voltage_code, cross_type, tension_type, line, start_running_tower_id } = crossing.saved
      // "1" marks a crossing that has a starting tower, "2" one without.
      const pms_flag = start_running_tower_id ? '1' : '2'
      const own = { city: cityOf(crossing)?.name, dydjs: voltage_code, cross_type, tension_type, pms_flag }
      return (
        line.includes(fields.line ?? '') &&
        Object.entries(own).every(([key, value]) => !fields[key] || fields[key] === value)
      )
    })
    // The table shows the name of the tension form where `get` returns its code, so the field has
    // to be overwritten after the spread.
    return paged(found, fields, (crossing) => ({
      ...wholeRecord(crossing),
      tension_type: nameIn(tensionForms, crossing.saved.tension_type),
    }))
  })

  get(
    'get',
    withCrossing('id', (crossing) => ok(wholeRecord(crossing))),
  )

  post(
    'save',
    withCrossing('id', (crossing, fields) => {
      const read = (key: string, text = '') => (encodedTwice.includes(key) ? decodeURIComponent(text) : text)
      // Only keys the record already has are taken over, so other fields of the request are
      // ignored. A field that is not sent becomes empty text, so the form must send all of them.
      // In a field encoded twice, "10%25" becomes "10%"; malformed encoding throws before the
      // assignment, and the old record stays.
      crossing.saved = Object.fromEntries(
        Object.keys(crossing.saved).map((key) => [key, read(key, fields[key])]),
      ) as Saved
      return ok(null, { msg: '保存成功' })
    }),
  )

  get(
    'batchDelete',
    withCrossing('ids', (crossing) => {
      // Removes from the array itself, as `all` hands out the same one to later requests.
      all().splice(all().indexOf(crossing), 1)
      return ok(null, { msg: '删除成功' })
    }),
  )

  get(
    'getEquip',
    withCrossing('id', (crossing, fields) =>
      paged(camerasOf(crossing), fields, ({ name, code, online }) => ({
        equipName: name,
        picList: online ? [0, -1, -2].map((days) => `crossing/${code}-${dayText(days)}`) : [],
      })),
    ),
  )

  both(
    'findPicture',
    withCrossing('relevanceId', (crossing, { type }) => {
      // The key serves as both URLs, since pictures are read by key wherever they were stored.
      const rows = photosIn(crossing, type).map(({ id, name, key }) => ({
        id,
        file_name: name,
        file_url: key,
        oss_status: '1',
        oss_url: key,
      }))
      return ok(rows, { count: rows.length })
    }),
  )

  post(
    'uploadFile',
    withCrossing('id', (crossing, { type, ...fields }) => {
      const files: unknown = fields.files
      // Checked before an id is drawn, so a missing or empty file leaves neither a picture nor an
      // entry.
      if (!(files instanceof File) || !files.size) return refused('没有文件')
      const id = world.newId('XP')
      const key = `photo/${id}`
      picturesOf(world).set(key, files)
      crossing.photos.push({ id, type, name: decodeURIComponent(files.name), key })
      // Counts only the photos of the uploaded type, the new one included.
      return ok(null, { count: photosIn(crossing, type).length })
    }),
  )

  post('deletePic', ({ id }) => {
    // The request names just the photo, so its crossing is found by searching the photos of all of
    // them.
    const crossing = all().find(({ photos }) => photos.some((photo) => photo.id === id))
    if (!crossing) return refused('图片不存在')
    crossing.photos = crossing.photos.filter((photo) => photo.id !== id)
    return ok(null, { msg: '删除成功' })
  })
}
