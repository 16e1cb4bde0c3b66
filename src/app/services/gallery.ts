/** Saves a shown picture to the phone's gallery, and shares it from there. */
import { shell, tell } from '@/shell'
import { toast } from './feedback'

/** Exports the picture at full size as a JPEG, and passes that to the gallery as bare Base64. */
async function save(address: string) {
  const image = new Image()
  image.crossOrigin = 'anonymous'
  image.src = address
  await image.decode()
  const canvas = document.createElement('canvas')
  canvas.width = image.naturalWidth
  canvas.height = image.naturalHeight
  canvas.getContext('2d')!.drawImage(image, 0, 0)
  const text = canvas.toDataURL('image/jpeg', 1)
  return shell.ask('Canvas2ImagePlugin', 'saveImageDataToLibrary', text.slice(text.indexOf(',') + 1))
}

export const savePicture = (address: string) =>
  save(address).then(
    () => toast.success('图片下载成功'),
    () => toast.fail('图片下载失败'),
  )

export const sharePicture = (address: string) =>
  save(address).then(
    (saved) => tell('VPNPlugins', 'shareWeChat', saved),
    () => toast.fail('图片分享失败'),
  )
