/**
 * Patrols that are not sent yet. Each is kept on the phone from the first thing that a person enters, whatever ends the
 * screen or the application, and belongs to its own form: no patrol is ever filled from another's draft.
 *
 * While the user reports a defect or a hidden danger from the form, the draft also stands under "bean" and its ids under
 * "defectIds" and "hiddenIds": those reports take the address from there and add their own id.
 */
import { forget, readJson, readText, store } from '@/app/services/stored'
import { currentUser } from '@/app/services/user'
import type { InspectionItem, Signature } from './api'
import type { Place } from './patrol-modes'

export interface ParkedPatrolForm extends Signature {
  /** Ids of voltage, line and tower */
  value1: string
  value2: string
  value3: string
  signFileList: []
  positionList: InspectionItem[]
  contentValue: string
}

export interface Draft extends ParkedPatrolForm {
  place: Place
  scheme?: string
  /** Comma lists */
  defectIds: string
  hiddenIds: string
}

/** Older ones are given up, so that forgotten drafts do not fill the phone. */
const most = 20

const drafts = () => readJson<Record<string, Draft>>('patrolDrafts') ?? {}

export function draftOf(patrol: string) {
  const form = `${currentUser()?.userId} ${patrol}`

  const keep = (draft: Draft) => {
    const { [form]: _, ...others } = drafts()
    const newest = Object.entries(others).slice(1 - most)
    store('patrolDrafts', Object.fromEntries([...newest, [form, draft]]))
  }

  return {
    /** What was entered so far, with what has been reported meanwhile */
    resume(): Draft | undefined {
      const draft = drafts()[form]
      if (!draft || readJson<{ form?: string }>('bean')?.form !== form) return draft
      const grown = { ...draft, defectIds: readText('defectIds'), hiddenIds: readText('hiddenIds') }
      keep(grown)
      forget('bean', 'defectIds', 'hiddenIds')
      return grown
    },
    keep,
    /** Keeps it, and lays it out for the reports that are made on the way. */
    lend(draft: Draft) {
      keep(draft)
      store('bean', { ...draft, form })
      store('defectIds', draft.defectIds)
      store('hiddenIds', draft.hiddenIds)
    },
    drop() {
      const { [form]: _, ...others } = drafts()
      store('patrolDrafts', others)
    },
  }
}
