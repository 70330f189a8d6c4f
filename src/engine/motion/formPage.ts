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
  /** What the driver enters himself. If not given, all of it. */
  entries?: readonly (keyof Form)[]
  /** What it is for by now: the day, the duty, the vehicle. What the driver had entered comes back for nothing else. */
  about: () => unknown
  /** For how long it may wait in a moving truck. If not given, there is no end. */
  waits?: number
  /** Hears when the driver had left a form that has waited for too long, and is gone. */
  lapsed?: (leftAt: number) => void
  /** Why a field is refused. */
  missing: () => Partial<Record<Field, string>>
  /** Whether it is stored. */
  save: () => Promise<boolean>
  /** Before his entries are lost: the question, and its title. */
  question?: [string, string]
  discarded?: () => void
}

/** For `missing`: the fields that are refused, in the driver's language. */
export const told = <Field extends string>(
  refusals: Record<Field, string | false>,
): Partial<Record<Field, string>> =>
  Object.fromEntries(
    Object.entries<string | false>(refusals).flatMap(([field, why]) => (why ? [[field, text(why)]] : [])),
  ) as Partial<Record<Field, string>>

const LEAVE: [string, string] = ['Do you want to leave without saving?', 'NOT SAVED']

/** What drivers had entered when they left a page in a moving truck. */
const waiting = record<Record<string, { entries: object; since: number }>>(() => ({}))

/**
 * The ways out of a page on which the driver writes something down. He may always leave: he is asked before anything is lost,
 * and in a moving truck, where nobody reads a question, it waits until he opens the page again.
 */
export function openForm<Form extends object, Field extends string>(given: FormPage<Form, Field>) {
  const { name, form, entries, about, waits = Number.POSITIVE_INFINITY, missing, save } = given
  const { question = LEAVE, discarded, lapsed } = given
  const ways = reactive({ isSaving: false, isRefused: false })
  const entered = () =>
    entries ? Object.fromEntries(entries.map((entry) => [entry, form[entry]])) : { ...form }

  let untouched = JSON.stringify(entered())
  const ofDriver = JSON.stringify([getPeopleID(), name])
  const key = () => ofDriver + JSON.stringify(about())
  for (const [other, { since }] of Object.entries(waiting)) {
    if (!other.startsWith(ofDriver) || timeSince(since) < waits) continue
    delete waiting[other]
    lapsed?.(since)
  }
  Object.assign(form, waiting[key()]?.entries)
  delete waiting[key()]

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
      if (whyNotNow('truck moves')) waiting[key()] = { entries: entered(), since: Date.now() }
      else if ((await confirmMessage(...question, ['Keep', 'Discard'])) === 2) discarded?.()
      else return
    }
    await closePage(name)
  }

  return {
    ways,
    /** At each field, once he has tried to save. */
    errors: computed((): Partial<Record<Field, string>> => (ways.isRefused ? missing() : {})),
    exit,
    leave,
    /** For a page that stays open when it has stored something. */
    stored() {
      untouched = JSON.stringify(entered())
    },
  }
}
