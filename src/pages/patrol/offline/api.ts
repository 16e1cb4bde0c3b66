/** The requests of offline work: reference lists to cache, and the uploads once there is a connection. */
import { GLOBAL } from '@/api/global_variable'
import { backend, patrols } from '@/app/services/backends'
import { listOf, plain, Refusal } from '@/app/services/http'
import type { OfflinePatrol, OfflinePhoto } from './patrol-store'

const storage = backend(GLOBAL.upLoadURL, { app: false, client: plain })

type Row = Record<string, string | null | undefined>

/** Loads a reference list, ignoring the response's `code`; throws if there is no list. A province's towers are slow. */
const reference = (path: string) => async () => {
  const answer = await patrols.ask<Row[]>(`common/dropDownNew/${path}`, {
    method: 'POST',
    app: true,
    timeout: 300_000,
  })
  if (!Array.isArray(answer?.data)) throw new Refusal(answer?.msg)
  return listOf(answer.data)
}

export const offlineDydj = reference('offlineDydj')
export const offlineLine = reference('offlineLine')
export const offlineTower = reference('offlineTower')

/** Files a patrol under the id that it has on the phone. */
export const saveOffRecord = (patrol: OfflinePatrol) =>
  patrols.send('appTourRecord/saveOffRecord', {
    app: true,
    json: [
      {
        id: patrol.ins_id,
        lineId: patrol.ins_line_id,
        towerId: patrol.ins_tower_id,
        planType: patrol.ins_recode_type,
        signInTime: patrol.ins_record_createtime,
        tourContent: patrol.ins_recode_dec,
        signinGpsLongitude: patrol.longitude,
        signinGpsLatitude: patrol.latitude,
        signinAddress: patrol.signInAddress,
      },
    ],
  })

/** Uploads a photo and returns its storage key. */
export async function uploadPhoto(photo: OfflinePhoto, userName: string) {
  const answer = await storage.send<{ key?: string }>('kavooss/physicsfilemanager/uploadfiletoserverbase64', {
    json: {
      module: 'offlineImg',
      picContent: photo.pic_url,
      suffixName: 'jpg',
      addWatermark: 'true',
      lineName: `${photo.line_name ?? ''}${photo.tower_name ?? ''}`,
      // The phone's database holds this text in place of a missing address.
      location: photo.signInAddress === 'undefined' ? '' : photo.signInAddress,
      userName,
      picTime: photo.create_time,
      changeName: true,
      id: photo.pic_id,
    },
  })
  if (!answer?.data?.key) throw new Refusal()
  return answer.data.key
}

/** Adds stored photos to a patrol, which may arrive before or after them. */
export const saveOffLineRecordFile = (patrol: OfflinePatrol, keys: string[]) =>
  patrols.send('appTourRecord/saveOffLineRecordFile', {
    json: [{ recordId: patrol.ins_id, creatTime: patrol.ins_record_createtime, fileLists: keys.join(',') }],
  })
