/*
 * Follows one patrol through the whole chain: a patroller sends a track and files a record, and a
 * manager then finds both in the figures, on the map and in the record's details. The figures are
 * read before and after against the same sandbox world, so the first reading has to come before
 * anything is filed. Person and tower are picked so that the patrol adds exactly one to each
 * figure.
 */
import { expect, test } from 'vitest'
import { demoWalkers } from '@sandbox/areas/map-home/state'
import { allPatrolsOf } from '@sandbox/areas/patrol-plans/records'
import { patrols } from '@/app/services/backends'
import { dateTime, period } from '@/app/services/dates'
import { markersOnMap } from '@/map/testing'
import { openScreen, page, picturesShown, signIn, told, world } from '@/testing'
import { arrivalPage, monthToDate, recordPage, staffTotals, tourSituation, trackOf, unitRates } from './api'

test(
  'a patrol filed in the field shows on the board, in the replay, the records, the arrival and the figures',
  { timeout: 90_000 },
  async () => {
    const { province } = world
    // Somebody who is not walking yet; one of the walkers would not raise the number of people
    // online.
    const person = province.people.find(
      (one) => one.role === 'ZYBY' && demoWalkers().every(({ person }) => person !== one),
    )!
    const visited = new Set(allPatrolsOf(world).map(({ tower }) => tower.id))
    const line = province.lines.find(({ city }) => city === person.city)!
    // A tower with no patrol so far, since a second visit would not raise the number of towers
    // reached.
    const tower = line.towers.find(({ id }) => !visited.has(id))!

    // Signs in on each call, because the test becomes the patroller between the two readings.
    async function figures() {
      signIn('chenli')
      const [startDate, endDate] = monthToDate()
      const [startTime, endTime] = period('day')
      const quick = await tourSituation('5')
      const towers = await unitRates('getTowerTourRate', monthToDate())
      const arrival = await arrivalPage(1, 11, { lineName: line.fullName, startDate, endDate })
      const listed = await recordPage(1, 11, { planType: '5', startTime, endTime })
      expect(listed.count).toBe(quick?.dayNum)
      // The service's list has no ids: a unit's place in it is the city's place in the province.
      const reached = towers?.tourNumList?.[province.cities.indexOf(line.city)]
      return [
        quick?.monthNum,
        quick?.dayNum,
        reached,
        arrival.rows[0].yxsgts,
        (await staffTotals())?.onlineNum,
      ].map(Number)
    }
    const before = await figures()

    signIn(person.loginName)
    // Two points, from 0.01 degrees west of the tower to the tower itself. The map must later show
    // the person at the last one.
    const track = [[tower.lng - 0.01, tower.lat], [tower.lng, tower.lat]] // prettier-ignore
    for (const [gbLongitude, gbLatitude] of track)
      await patrols.read('appTourRoute/addTourRoute', {
        multipart: { gbLongitude, gbLatitude, address: '塔下' },
      })
    const fileList = JSON.stringify([
      { picType: '1', fliePath: 'photo/signed' },
      { picType: '2', fliePath: 'photo/insulator' },
    ])
    await patrols.read('appTourRecord/saveRecord', {
      form: { towerId: tower.id, signInTime: dateTime(), distance: '12', signinAddress: '塔下', fileList },
    })

    expect(await figures()).toEqual(before.map((figure) => figure + 1))
    expect(await trackOf(person.id)).toEqual(track)

    await openScreen('locationNow', { as: 'chenli' })
    await expect.poll(() => markersOnMap().map(({ at }) => at)).toContainEqual(track[1])

    const section = (title: string) => page.getByRole('heading', { name: title }).query()?.parentElement
    const signed = picturesShown(() => section('签到照片'))
    await openScreen('inspectionRecord', { as: 'chenli' })
    await page
      .getByRole('article')
      .filter({ hasText: tower.number })
      .filter({ hasText: line.fullName })
      .click()
    await told(person.name)
    await told('塔下')
    await expect.poll(() => signed()[0]).toContain('photo%2Fsigned')
    expect(section('巡视照片')!.querySelectorAll('.van-swipe-item')).toHaveLength(2)
  },
)
