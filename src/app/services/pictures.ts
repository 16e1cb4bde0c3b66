/** URLs of stored pictures. One endpoint serves them all, but each kind of record names its picture differently. */
import { listOf, type Text } from './http'
import { GLOBAL } from '@/api/global_variable'
import type { Photo } from './photos'

const imageUrl = (...pairs: [key: string, value: unknown][]) =>
  `${GLOBAL.paramURL}/image/ioReadImage?` +
  pairs.map(([key, value]) => `${key}=${encodeURIComponent(String(value ?? ''))}`).join('&')

export const pictureUrl = {
  /** Uploaded photos and files */
  photo: ({ key, isOss, url }: Photo) =>
    url ?? imageUrl(['imagePath', key], ['transfer_oss', isOss], ['disk_path', key]),

  /** Pictures of image-recognition alarms */
  alarm: (row: { file_url?: string; transfer_oss?: string | number; disk_path?: string }) =>
    imageUrl(
      ['imagePath', row.file_url],
      ['transfer_oss', row.transfer_oss],
      ['disk_path', String(row.transfer_oss) === '1' ? row.disk_path : row.file_url],
    ),

  /** Device, alarm, UAV-layer and record pictures that are stored by path */
  path: (path: unknown) => imageUrl(['connection-from', 'app'], ['imagePath', path]),

  /** Pictures of UAV flights */
  flight: (key: unknown) => imageUrl(['imagePath', key]),

  /** Head photos and menu icons */
  icon: (path: unknown) => imageUrl(['imagePath', '1'], ['transfer_oss', '1'], ['disk_path', path]),

  /** Stored documents, such as the operating manual */
  document: (address: string) =>
    imageUrl(['imagePath', address], ['transfer_oss', '0'], ['disk_path', address]),

  /** An entry of a response: either a full URL already, or a bare key of the object storage */
  entry: (entry: unknown) => {
    const text = String(entry ?? '')
    return !text || /^(https?:|data:|blob:|\/)/.test(text)
      ? text
      : pictureUrl.photo({ key: text, isOss: '1' })
  },
}

/** The URLs of uploaded photos, for reports that are sent with these */
export const urlsOf = (photos: Photo[]) => photos.map(pictureUrl.photo).join()

/** Whether a picture that a record shows is this photo: no other has its key. */
export const isPictureOf = (address: string, key: string) =>
  [key, encodeURIComponent(key)].some((one) => address.includes(one))

/** Returns the URLs in a record's list of files. */
export const addresses = <K extends string>(files: unknown, key: K) =>
  listOf<Partial<Record<K, Text>>>(files).flatMap((file) => file[key] || [])
