/**
 * The photos of day plans, filed one by one. What was added or deleted on this visit overrides the list's response,
 * which may be older.
 */
import { reactive, ref } from 'vue'
import { day } from '@/app/services/dates'
import { isAccepted } from '@/app/services/http'
import type { Photo } from '@/app/services/photos'
import { currentUser } from '@/app/services/user'
import { findPosition } from '@/components/position/positioning'
import { deletePhoto, photosOf, uploadImgList, type DayPlanCard } from './api'

export function useSitePhotos() {
  const added = reactive<(Photo & Pick<DayPlanCard, 'dayPlanId'>)[]>([])
  const deleted = reactive(new Set<string>())

  const address = ref('')
  void findPosition({ quietly: true }).then((found) => (address.value = found.address))

  function shownOn(card: DayPlanCard): Photo[] {
    const own = added.filter(({ dayPlanId }) => String(dayPlanId) === String(card.dayPlanId))
    const earlier = photosOf(card).filter(({ key }) => !own.some((photo) => photo.key === key))
    return [...earlier, ...own].filter(({ key }) => !deleted.has(key))
  }

  return {
    shownOn,
    /** The watermark has the day where other photos have their line's name. */
    stamp: () => ({ lineName: day(), location: address.value, userName: currentUser()?.userName ?? '' }),
    async keep(card: DayPlanCard, photo: Photo) {
      await uploadImgList(card, photo.key)
      added.push({ ...photo, dayPlanId: card.dayPlanId })
    },
    async drop(card: DayPlanCard, { key }: Photo) {
      const answer = await deletePhoto(
        card,
        key,
        shownOn(card).map((photo) => photo.key),
      )
      if (isAccepted(answer)) deleted.add(key)
      return answer
    },
  }
}
