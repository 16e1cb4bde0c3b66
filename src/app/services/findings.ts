/**
 * Findings: defects and hidden dangers that are reported from within another form, a patrol or a test at a tower. Their
 * ids belong to that form. They reach it even if the response arrives after the user has left, stay on the phone until
 * it is sent or discarded, and are never sent with another form or for another tower.
 */
import { computed, reactive } from 'vue'
import { formKey, keepFor, keptFor } from './drafts'
import { isAccepted, type Answer } from './http'
import { open } from './navigation'
import { useOpened } from './visit'

const kinds = ['defectIds', 'hiddenIds'] as const
type Kind = (typeof kinds)[number]
const reportRoutes = { defectIds: 'addDefect', hiddenIds: 'dangerPage' }

/** Comma-separated */
const idsOf = (kind: Kind, form: string) => keptFor<string>(kind, form) ?? ''

/** How many reports are in flight, by form */
const inFlight = reactive<Record<string, number>>({})

/** The address at which the user has checked in, by form. It may arrive, or change, while a report is open. */
const addresses = reactive<Record<string, (() => string | undefined) | undefined>>({})

interface Origin {
  form: string
  /** The check-in address when the report was opened: the fallback after a restart */
  address?: string
}

type Named = { text: string; value: string }

/** For the form that collects findings. `name` identifies it: its kind, its task, its tower. */
export function useFindings(name: () => string) {
  const form = () => formKey(name())
  return reactive({
    defectIds: computed(() => idsOf('defectIds', form())),
    hiddenIds: computed(() => idsOf('hiddenIds', form())),
    /** A check for `submit`: the form must not be sent before the ids have arrived. */
    stillSending: computed(() => inFlight[form()] > 0 && '缺陷或隐患仍在上报，请稍候'),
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
      return open(reportRoutes[kind], { query: { enterType: 1, ...ids, ...names }, record })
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
    /** Call when the form is sent or discarded. */
    clear() {
      for (const kind of kinds) keepFor(kind, form())
    },
  })
}

/** For the report screen: `collected(request)` adds the new id to the form that opened it, or else to `defaultForm`. */
export function useOrigin(kind: Kind, defaultForm?: string) {
  const { form = defaultForm && formKey(defaultForm), address } = useOpened<Origin>().record ?? {}
  async function collected<A extends Answer | null>(request: Promise<A>) {
    if (!form) return request
    inFlight[form] = (inFlight[form] ?? 0) + 1
    const answer = await request.finally(() => (inFlight[form] -= 1))
    if (isAccepted(answer)) keepFor(kind, form, [idsOf(kind, form), answer.data].filter(Boolean).join())
    return answer
  }
  return { address: () => (form && addresses[form]?.()) || address || '', collected }
}
