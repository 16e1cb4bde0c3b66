/**
 * Defects and hidden dangers that are reported on the way, from a patrol or a test at a tower. Their ids belong to the
 * form that opened the report: they reach it also when the answer comes after the user has left, stay on the phone
 * until that form is sent or given up, and never travel with another form or for another tower.
 */
import { computed, reactive } from 'vue'
import { formKey, keepFor, keptFor } from './drafts'
import { isAccepted, type Answer } from './http'
import { open } from './navigation'
import { useOpened } from './visit'

const kinds = ['defectIds', 'hiddenIds'] as const
type Kind = (typeof kinds)[number]
const reports = { defectIds: 'addDefect', hiddenIds: 'dangerPage' }

/** A comma list */
const idsOf = (kind: Kind, form: string) => keptFor<string>(kind, form) ?? ''

/** How many reports are on their way, by form */
const underWay = reactive<Record<string, number>>({})

/** Where the user has signed in, by form. The position may come, or change, while a report is open. */
const addresses = reactive<Record<string, (() => string | undefined) | undefined>>({})

interface Origin {
  form: string
  /** Where the user had signed in when the report was opened: all that is left of it after a restart */
  address?: string
}

type Named = { text: string; value: string }

/** For the form that collects. `name` tells it from every other: its kind, its task, its tower. */
export function useFindings(name: () => string) {
  const form = () => formKey(name())
  return reactive({
    defectIds: computed(() => idsOf('defectIds', form())),
    hiddenIds: computed(() => idsOf('hiddenIds', form())),
    /** A check for `submit`: the form must not go before the ids have come. */
    stillSending: computed(() => underWay[form()] > 0 && '缺陷或隐患仍在上报，请稍候'),
    /** Opens the report for a tower. */
    report(
      kind: Kind,
      { voltage, line, tower }: Record<'voltage' | 'line' | 'tower', Named>,
      address?: () => string | undefined,
    ) {
      const ids = { dydj: voltage.value, lineId: line.value, towerId: tower.value }
      const names = { dyname: voltage.text, lineName: line.text, towerName: tower.text }
      addresses[form()] = address
      const record: Origin = { form: form(), address: address?.() }
      return open(reports[kind], { query: { enterType: 1, ...ids, ...names }, record })
    },
    /** Takes over the ids that were kept under a former name of this form. */
    adopt(formerName: string) {
      for (const kind of kinds) {
        const ids = idsOf(kind, formKey(formerName))
        if (!ids) continue
        keepFor(kind, form(), ids)
        keepFor(kind, formKey(formerName))
      }
    },
    /** The form is sent or given up. */
    clear() {
      for (const kind of kinds) keepFor(kind, form())
    },
  })
}

/** For the report: `collected(request)` hands the new id to the form that opened it, or else to the one it `serves`. */
export function useOrigin(kind: Kind, serves?: string) {
  const { form = serves && formKey(serves), address } = useOpened<Origin>().record ?? {}
  async function collected<A extends Answer | null>(request: Promise<A>) {
    if (!form) return request
    underWay[form] = (underWay[form] ?? 0) + 1
    const answer = await request.finally(() => (underWay[form] -= 1))
    if (isAccepted(answer)) keepFor(kind, form, [idsOf(kind, form), answer.data].filter(Boolean).join())
    return answer
  }
  return { address: () => (form && addresses[form]?.()) || address || '', collected }
}
