/** A warning report's PDF is fetched once and then kept on the phone. */
import { pictureUrl } from '@/app/services/pictures'
import { shell, withTimeout } from '@/shell'

/** A download that broke off leaves a file too, and so does a service that answered with an error. */
async function wholeCopy(name: string) {
  const address = await shell.findFile(name)
  if (!address) return ''
  const { bytes } = await shell.readFile(address)
  return (await bytes.slice(-1024).text()).includes('%%EOF') ? address : ''
}

/** The address of the copy on the phone. One that can't be read counts as none. */
export async function localCopy(path: string, isOss: string | number) {
  const name = path.slice(path.lastIndexOf('/') + 1)
  const kept = await withTimeout(10_000, wholeCopy(name)).catch(() => '')
  return kept || withTimeout(180_000, shell.download(pictureUrl.photo({ key: path, isOss }), name))
}
