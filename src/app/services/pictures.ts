/** Addresses of stored pictures. Each kind of record names its picture in its own way; the reader is one. */
import { listOf, type Text } from './http'
import { GLOBAL } from '@/api/global_variable'
import type { Photo } from './photos'

const reader = (...pairs: [key: string, value: unknown][]) =>
  `${GLOBAL.paramURL}/image/ioReadImage?` +
  pairs.map(([key, value]) => `${key}=${encodeURIComponent(String(value ?? ''))}`).join('&')

export const pictureUrl = {
  /** Uploaded photos and files */
  photo: ({ key, isOss }: Photo) => reader(['imagePath', key], ['transfer_oss', isOss], ['disk_path', key]),

  /** Pictures of image-recognition alarms */
  alarm: (row: { file_url?: string; transfer_oss?: string | number; disk_path?: string }) =>
    reader(
      ['imagePath', row.file_url],
      ['transfer_oss', row.transfer_oss],
      ['disk_path', String(row.transfer_oss) === '1' ? row.disk_path : row.file_url],
    ),

  /** Device, alarm, UAV-layer and record pictures that are stored by path */
  path: (path: unknown) => reader(['connection-from', 'app'], ['imagePath', path]),

  /** Pictures of UAV flights */
  flight: (key: unknown) => reader(['imagePath', key]),

  /** Head photos and menu icons */
  icon: (path: unknown) => reader(['imagePath', '1'], ['transfer_oss', '1'], ['disk_path', path]),

  /** Stored documents, such as the operating manual */
  document: (address: string) =>
    reader(['imagePath', address], ['transfer_oss', '0'], ['disk_path', address]),

  /** An entry of a read answer: already a whole address, or a bare key of the object storage */
  entry: (entry: unknown) => {
    const text = String(entry ?? '')
    return !text || /^(https?:|data:|blob:|\/)/.test(text)
      ? text
      : pictureUrl.photo({ key: text, isOss: '1' })
  },
}

/** The addresses in a record's list of files */
export const addresses = <K extends string>(files: unknown, key: K) =>
  listOf<Partial<Record<K, Text>>>(files).flatMap((file) => file[key] || [])
