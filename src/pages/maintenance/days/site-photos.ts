/** The photos of day plans, filed one by one: what was added or deleted since a card was asked for counts with it. */
import { reactive } from 'vue'
import { day } from '@/app/services/dates'
import { isAccepted } from '@/app/services/http'
import type { Photo, Source } from '@/app/services/photos'
import { currentUser } from '@/app/services/user'
import { addressAt, locate, whileShown } from '@/components/position/positioning'
import { deletePhoto, photosOf, uploadImgList, type DayPlanCard } from './api'

/** A card, and when it was asked for, in milliseconds since the application started */
export type ReadCard = DayPlanCard & { askedAt: number }

export function useSitePhotos() {
  const added = reactive<{ photo: Photo; dayPlanId: string; at: number }[]>([])
  /** When each was deleted, by its key, like `at` on the clock that nobody can set back */
  const deleted = reactive(new Map<string, number>())

  whileShown(() => locate({ quietly: true }))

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
    async stamp(_source: Source, at: number) {
      return { lineName: day(at), location: await addressAt(at), userName: currentUser()?.userName ?? '' }
    },
    async keep(dayPlanId: string, photo: Photo) {
      await uploadImgList(dayPlanId, photo.key)
      added.push({ photo, dayPlanId, at: performance.now() })
    },
    async drop(card: ReadCard, { key }: Photo) {
      const answer = await deletePhoto(card, key)
      if (isAccepted(answer)) deleted.set(key, performance.now())
      return answer
    },
  }
}
