/*
 * Gives phones the lists they need offline and takes in what they recorded: pictures, patrols, and
 * the links between the two. Patrols and links may arrive in either order, because both go through
 * `photosOf`, which keeps one array per record id. A patrol or link that is already known is
 * passed over when it is sent again.
 */
import { endpoints, ok, refused, type Services, type World } from '../../kit'
import { province } from '../../province'
import { picturesOf } from '../common/state'
import { offlinePhotosOf, patrolsOf } from './state'

interface SentPatrol {
  id: string
  towerId: string
  planType: string
  signInTime: string
  tourContent: string
  signinGpsLongitude: string
  signinGpsLatitude: string
  signinAddress: string
}

/** Work without a connection: the lists that phones keep, and the patrols that they upload later. */
export function offline(services: Services, world: World) {
  const { post, open } = endpoints(services)
  const offlinePhotos = offlinePhotosOf(world)
  const lists = {
    offlineDydj: () => province.voltages.map(({ code, name }) => ({ code, name })),
    offlineLine: () => province.lines.map(({ id, fullName }) => ({ lineId: id, lineName: fullName })),
    offlineTower: () =>
      province.towers.map(({ id, number, lineId }) => ({ towerId: id, GTBH: number, lineId })),
  }
  // The lists are functions, so their rows are built at each request.
  for (const [path, rows] of Object.entries(lists))
    post(`mobileBackstage/common/dropDownNew/${path}`, () => ok(rows()))

  open.post('kavooss/physicsfilemanager/uploadfiletoserverbase64', ({ picContent, id }) => {
    if (!picContent) return refused('没有文件')
    const key = `photo/${world.newId('p')}`
    // `atob` yields one letter per byte, so the letter codes are the picture's bytes.
    const bytes = Uint8Array.from(atob(picContent), (letter) => letter.charCodeAt(0))
    picturesOf(world).set(key, new Blob([bytes], { type: 'image/jpeg' }))
    return ok({ key, id })
  })

  // Hands out the stored array itself, created empty on first use. The patrol holds that same
  // array, so links that come later still show up in it.
  const photosOf = (id: string) => offlinePhotos.get(id) ?? offlinePhotos.set(id, []).get(id)!

  post('mobileBackstage/appTourRecord/saveOffRecord', async (_, person, c) => {
    for (const sent of await c.req.json<SentPatrol[]>()) {
      const tower = province.tower(sent.towerId)
      // Patrols ahead of this one in the batch stay filed; a second upload skips them by id.
      if (!tower) return refused('杆塔不存在')
      // A phone that got no response sends again.
      if (patrolsOf(world).some(({ id }) => id === sent.id)) continue
      // The plan and task ids stay empty, so an offline patrol finishes no task.
      patrolsOf(world).unshift({
        id: sent.id,
        person,
        tower,
        kind: sent.planType,
        planId: '',
        taskId: '',
        signInTime: sent.signInTime,
        distance: 0,
        lng: sent.signinGpsLongitude,
        lat: sent.signinGpsLatitude,
        address: sent.signinAddress,
        content: sent.tourContent,
        photos: photosOf(sent.id),
        defectIds: [],
        dangerIds: [],
      })
    }
    return ok(null, { msg: '离线巡视记录上传成功' })
  })

  post('mobileBackstage/appTourRecord/saveOffLineRecordFile', async (_, _user, c) => {
    type Link = { recordId: string; creatTime: string; fileLists: string }
    for (const { recordId, creatTime, fileLists } of await c.req.json<Link[]>()) {
      // With "a,b" known, a later "b,c" adds just "c".
      const known = photosOf(recordId)
      for (const key of fileLists.split(','))
        if (!known.some(({ fliePath }) => fliePath === key))
          known.push({ picType: '2', fliePath: key, typeItem: '离线巡视', crateTime: creatTime })
    }
    return ok()
  })
}
