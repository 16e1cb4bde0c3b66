/** What the tests of the camera screens share. */
import { videoCameras } from '@sandbox/areas/channels/video'
import type { VideoEntry } from './video/api'

export const videoCamera = videoCameras.find(({ online }) => online)!

export const videoEntry = (url = `${location.origin}/live/${videoCamera.code}.flv`): VideoEntry => ({
  video: { url },
  lineName: videoCamera.line.fullName,
})
