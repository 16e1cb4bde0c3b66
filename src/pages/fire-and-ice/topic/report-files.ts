/** A warning report's PDF is downloaded once and then cached on the phone. */
import { pictureUrl } from '@/app/services/pictures'
import { shell, withTimeout } from '@/shell'

/** Returns the file's address if it is a complete PDF: an aborted download or an error response leaves a file too. */
async function completeCopy(name: string) {
  const address = await shell.findFile(name)
  if (!address) return ''
  const { bytes } = await shell.readFile(address)
  return (await bytes.slice(-1024).text()).includes('%%EOF') ? address : ''
}

/** Returns the address of the local copy, and downloads the file if that is missing or unreadable. */
export async function localCopy(path: string, isOss: string | number) {
  const name = path.slice(path.lastIndexOf('/') + 1)
  const cached = await withTimeout(10_000, completeCopy(name)).catch(() => '')
  return cached || withTimeout(180_000, shell.download(pictureUrl.photo({ key: path, isOss }), name))
}
