/** The icing devices' pictures: their URLs, and a viewer that first has to request them. */
import { toast } from '@/app/services/feedback'
import { messageOf } from '@/app/services/http'
import { pictureUrl } from '@/app/services/pictures'
import { useVisit } from '@/app/services/visit'
import { viewPictures } from '@/components/pictures/picture-viewer'
import type { Entry } from '@/components/devices/ledger'
import { joined, textOf, type Value } from '@/components/devices/names'

/** The URL for a key alone; empty without one */
export const pictureByKey = (key: Value) => (key ? pictureUrl.path(key) : '')

/** The URL for a row that also says where it is stored */
export const storedPicture = ({ file_url, transfer_oss, disk_path }: Entry) =>
  file_url
    ? pictureUrl.alarm({
        file_url: textOf(file_url),
        transfer_oss: textOf(transfer_oss),
        disk_path: textOf(disk_path),
      })
    : ''

/** Unit, line and tower of a row of `icePage` */
export const fullPlace = ({ ssds, xlmc, gtbh }: Entry) => joined(ssds, xlmc, gtbh)

/** Shows the pictures that a request returns, to be saved and shared. Only the latest tap counts. */
export function usePictureViewing() {
  const visit = useVisit()
  let latestId = 0
  return async (request: Promise<Entry[]>, caption: (picture: Entry, index: number) => string) => {
    const requestId = ++latestId
    const found = await request.catch((reason) => messageOf(reason))
    if (requestId !== latestId || !visit.shown) return
    if (typeof found === 'string') return toast.fail(found)
    if (!found.length) return toast('暂无图片')
    await viewPictures(
      found.map(({ file_url }) => pictureByKey(file_url)),
      { save: true, caption: (index) => caption(found[index], index) },
    )
  }
}
