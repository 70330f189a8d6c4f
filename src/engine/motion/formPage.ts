import { computed, nextTick, reactive } from 'vue'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import type { PageName } from '../../core/screen/pages/pageNames.ts'
import { closePage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { text } from '../../i18n/text.ts'
import { whyNotNow } from './motionGate.ts'

export type FormPage<Form extends object, Field extends string> = {
  name: PageName
  form: Form
  /** The fields that the driver fills in himself. All fields, if not given. */
  entries?: readonly (keyof Form)[]
  /** The day, duty or vehicle that these entries are about. Entries that wait come back only if it is still the same. */
  about: (form: Form) => unknown
  /** For how many ms entries wait for the driver after he left the page in a moving truck. Without end, if not given. */
  waits?: number
  /** Called when the entries have waited for too long, with the time at which the driver left them. They are gone. */
  lapsed?: (leftAt: number) => void
  /** The refused fields, each with the reason. */
  missing: () => Partial<Record<Field, string>>
  /** Answers whether the entries are stored. */
  save: () => Promise<boolean>
  /** The question before entries are lost, and its title. */
  question?: [string, string]
  discarded?: () => void
}

/** For `missing`: the fields that are refused, in the driver's language. */
export const refusalTexts = <Field extends string>(
  refusals: Record<Field, string | false>,
): Partial<Record<Field, string>> =>
  Object.fromEntries(
    Object.entries<string | false>(refusals).flatMap(([field, why]) => (why ? [[field, text(why)]] : [])),
  ) as Partial<Record<Field, string>>

const LEAVE: [string, string] = ['Do you want to leave without saving?', 'NOT SAVED']

/** Entries of pages that were left in a moving truck, by driver, page and subject. */
const waiting = record<Record<string, { entries: object; since: number }>>(() => ({}))

/**
 * The ways out of a page on which the driver writes something down. He may always leave, and is asked before entries are lost.
 * In a moving truck nobody reads a question: there the entries wait until he opens the page again.
 */
export function openForm<Form extends object, Field extends string>(given: FormPage<Form, Field>) {
  const { name, form, entries, about, waits = Number.POSITIVE_INFINITY, missing, save } = given
  const { question = LEAVE, discarded, lapsed } = given
  const ways = reactive({ isSaving: false, isRefused: false })
  const entered = () =>
    entries ? Object.fromEntries(entries.map((entry) => [entry, form[entry]])) : { ...form }

  let untouched = JSON.stringify(entered())
  const ofDriver = JSON.stringify([getPeopleID(), name])
  const keyOf = (filled: Form) => ofDriver + JSON.stringify(about(filled))
  for (const [other, { since }] of Object.entries(waiting)) {
    if (!other.startsWith(ofDriver) || timeSince(since) < waits) continue
    delete waiting[other]
    lapsed?.(since)
  }
  const waited = Object.keys(waiting).findLast((key) => key === keyOf({ ...form, ...waiting[key].entries }))
  if (waited) {
    Object.assign(form, waiting[waited].entries)
    delete waiting[waited]
  }

  async function exit(): Promise<void> {
    if (ways.isSaving) return
    ways.isSaving = true
    ways.isRefused = false
    // A refusal that comes again is a new one: the page moves to its field once more.
    await nextTick()
    try {
      ways.isRefused = Object.keys(missing()).length > 0
      if (!ways.isRefused && (await save())) await closePage(name)
    } finally {
      ways.isSaving = false
    }
  }

  async function leave(): Promise<void> {
    if (ways.isSaving) return
    if (JSON.stringify(entered()) !== untouched) {
      if (whyNotNow('truck moves')) waiting[keyOf(form)] = { entries: entered(), since: Date.now() }
      else if ((await confirmMessage(...question, ['Keep', 'Discard'])) === 2) discarded?.()
      else return
    }
    await closePage(name)
  }

  return {
    ways,
    /** Shown at the fields once the driver has tried to save. */
    errors: computed((): Partial<Record<Field, string>> => (ways.isRefused ? missing() : {})),
    exit,
    leave,
    /** Call it when a page that stays open has stored its entries. Leaving asks nothing then. */
    stored() {
      untouched = JSON.stringify(entered())
    },
  }
}
