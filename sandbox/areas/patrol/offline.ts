import { caller, fieldsOf, ok, refused, type Services, type World } from '../../kit'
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
  const offlinePhotos = offlinePhotosOf(world)
  const lists = {
    offlineDydj: () => province.voltages.map(({ code, name }) => ({ code, name })),
    offlineLine: () => province.lines.map(({ id, fullName }) => ({ lineId: id, lineName: fullName })),
    offlineTower: () =>
      province.towers.map(({ id, number, lineId }) => ({ towerId: id, GTBH: number, lineId })),
  }
  for (const [path, rows] of Object.entries(lists))
    services.post(`/mobileBackstage/common/dropDownNew/${path}`, (c) => {
      caller(c)
      return c.json(ok(rows()))
    })

  services.post('/kavooss/physicsfilemanager/uploadfiletoserverbase64', async (c) => {
    const { picContent = '', id } = await fieldsOf(c)
    if (!picContent) return c.json({ code: 500, msg: '没有文件' })
    const key = `photo/${world.newId('p')}`
    const bytes = Uint8Array.from(atob(picContent), (letter) => letter.charCodeAt(0))
    picturesOf(world).set(key, new Blob([bytes], { type: 'image/jpeg' }))
    return c.json({ code: 200, data: { key, id } })
  })

  const photosOf = (id: string) => offlinePhotos.get(id) ?? offlinePhotos.set(id, []).get(id)!

  services.post('/mobileBackstage/appTourRecord/saveOffRecord', async (c) => {
    const person = caller(c)
    for (const sent of await c.req.json<SentPatrol[]>()) {
      const tower = province.tower(sent.towerId)
      if (!tower) return c.json(refused('杆塔不存在'))
      // A phone that got no response sends again.
      if (patrolsOf(world).some(({ id }) => id === sent.id)) continue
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
    return c.json({ ...ok(), msg: '离线巡视记录上传成功' })
  })

  services.post('/mobileBackstage/appTourRecord/saveOffLineRecordFile', async (c) => {
    caller(c)
    type Link = { recordId: string; creatTime: string; fileLists: string }
    for (const { recordId, creatTime, fileLists } of await c.req.json<Link[]>()) {
      const known = photosOf(recordId)
      for (const key of fileLists.split(','))
        if (!known.some(({ fliePath }) => fliePath === key))
          known.push({ picType: '2', fliePath: key, typeItem: '离线巡视', crateTime: creatTime })
    }
    return c.json(ok())
  })
}
