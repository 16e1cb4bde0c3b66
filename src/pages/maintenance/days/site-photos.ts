/** The photos of day plans, filed one by one: what was added or deleted since a card was asked for counts with it. */
import { reactive, ref } from 'vue'
import { day } from '@/app/services/dates'
import { isAccepted } from '@/app/services/http'
import type { Photo } from '@/app/services/photos'
import { currentUser } from '@/app/services/user'
import { findPosition, whileShown } from '@/components/position/positioning'
import { deletePhoto, photosOf, uploadImgList, type DayPlanCard } from './api'

/** A card, and when it was asked for, in milliseconds */
export type ReadCard = DayPlanCard & { askedAt: number }

export function useSitePhotos() {
  const added = reactive<{ photo: Photo; dayPlanId: string; at: number }[]>([])
  /** When each was deleted, by its key */
  const deleted = reactive(new Map<string, number>())

  const address = ref('')
  whileShown(() => findPosition({ quietly: true }).then((found) => (address.value = found.address)))

  function shownOn(card: ReadCard): Photo[] {
    const own = added
      .filter(({ dayPlanId, at }) => String(dayPlanId) === String(card.dayPlanId) && at > card.askedAt)
      .map(({ photo }) => photo)
    const earlier = photosOf(card).filter(({ key }) => !own.some((photo) => photo.key === key))
    return [...earlier, ...own].filter(({ key }) => !((deleted.get(key) ?? 0) > card.askedAt))
  }

  return {
    shownOn,
    /** The watermark has the day where other photos have their line's name. */
    stamp: () => ({ lineName: day(), location: address.value, userName: currentUser()?.userName ?? '' }),
    async keep(card: ReadCard, photo: Photo) {
      await uploadImgList(card, photo.key)
      added.push({ photo, dayPlanId: card.dayPlanId, at: Date.now() })
    },
    async drop(card: ReadCard, { key }: Photo) {
      const answer = await deletePhoto(card, key)
      if (isAccepted(answer)) deleted.set(key, Date.now())
      return answer
    },
  }
}
