import { computed, nextTick, reactive, watch } from 'vue'
import { getPeopleID } from '../../config/signIn.ts'
import type { PageName } from '../../core/screen/pages/pageNames.ts'
import { closePage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { text } from '../../i18n/text.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { draftGone, dropDraft, keepDraft, readDrafts } from './drafts.ts'
import { whyNotNow } from './motionGate.ts'

/** Photos and signature. Each is a change that the driver has made. `signedAt` is 0 without a signature. */
export type Attached = { numPics: number; signedAt: number }

export type FormPage<Form extends object, Field extends string> = {
  name: PageName
  form: Form
  /** The fields that the driver fills in himself. All fields, if not given. */
  entries?: readonly (keyof Form)[]
  /** Belongs to the entries, and waits with them. */
  attached?: Attached
  /** The day, duty or vehicle that these entries are about. Entries that wait come back only if it is still the same. */
  about: (form: Form) => unknown
  /** The entries wait wherever the driver leaves the page: he isn't asked. */
  alwaysWaits?: boolean
  /** For how many ms entries wait for the driver. If not given, for weeks. */
  waits?: number
  /** Called when the entries have waited for too long, with the time at which the driver left them. They are gone. */
  lapsed?: (leftAt: number) => void
  /** The refused fields, each with the reason. */
  missing: () => Partial<Record<Field, string>>
  /** Answers whether the entries are stored. `draftGone` belongs into the same transaction, so that a killed app offers nothing twice. */
  save: (draftGone: Statement[]) => Promise<boolean>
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

const { after, cancel, isRunning } = ownTimers()

/**
 * The ways out of a page on which the driver writes something down. He may always leave, and is asked before entries are lost.
 * In a moving truck nobody reads a question: there the entries wait until he opens the page again. They also wait if the app ends.
 */
export function openForm<Form extends object, Field extends string>(given: FormPage<Form, Field>) {
  const { name, form, entries, attached, about, alwaysWaits, waits = Number.POSITIVE_INFINITY } = given
  const { missing, save, question = LEAVE, discarded, lapsed } = given
  const ways = reactive({ isSaving: false, isRefused: false })
  const entered = () =>
    entries ? Object.fromEntries(entries.map((entry) => [entry, form[entry]])) : { ...form }
  const written = () => JSON.stringify([entered(), attached?.numPics, attached?.signedAt])

  let untouched = written()
  const isWritten = () => written() !== untouched
  const ofPage = JSON.stringify([getPeopleID(), name])
  const nameOf = (filled: Form) => ofPage + JSON.stringify(about(filled))
  for (const draft of readDrafts()) {
    if (!draft.name.startsWith(ofPage) || timeSince(draft.since) < waits) continue
    void dropDraft(draft.name)
    lapsed?.(draft.since)
  }
  const waited = readDrafts().findLast((draft) => draft.name === nameOf({ ...form, ...draft.entries }))
  // A draft that the driver has emptied again is dropped whole, also the truck and time that the page had filled in.
  untouched = waited?.untouched ?? untouched
  Object.assign(form, waited?.entries)
  if (attached) Object.assign(attached, waited?.attached)
  let draftName = waited?.name ?? nameOf(form)

  /** Stores the page as it is, in case the app ends. An empty one begins anew then. */
  async function keep(): Promise<void> {
    if (!isWritten()) return drop()
    cancel(ofPage)
    const before = draftName
    draftName = nameOf(form)
    await keepDraft({ name: draftName, since: Date.now(), entries: entered(), untouched, attached }, before)
  }
  // Who writes on without a pause loses no more than his last second, either.
  const stopKeeping = watch(written, () => isRunning(ofPage) || after(ofPage, SECOND, keep))

  function drop(): Promise<void> {
    cancel(ofPage)
    return dropDraft(draftName)
  }

  async function close(): Promise<void> {
    stopKeeping()
    await closePage(name)
  }

  async function exit(): Promise<void> {
    if (ways.isSaving) return
    ways.isSaving = true
    ways.isRefused = false
    // A refusal that comes again is a new one: the page moves to its field once more.
    await nextTick()
    try {
      ways.isRefused = Object.keys(missing()).length > 0
      if (ways.isRefused || !(await save(draftGone(draftName)))) return
      void drop()
      await close()
    } finally {
      ways.isSaving = false
    }
  }

  async function leave(): Promise<void> {
    if (ways.isSaving) return
    if (!isWritten()) void drop()
    else if (alwaysWaits || whyNotNow('truck moves')) void keep()
    else if ((await confirmMessage(...question, ['Keep writing', 'Discard'])) === 2) {
      void drop()
      discarded?.()
    } else return
    await close()
  }

  return {
    ways,
    /** Shown at the fields once the driver has tried to save. */
    errors: computed((): Partial<Record<Field, string>> => (ways.isRefused ? missing() : {})),
    exit,
    leave,
    keep,
    /** Whether there is anything on the page that he would lose. */
    isWritten,
    /** Call it when a page that stays open has stored its entries, or begins anew. Leaving asks nothing then. */
    stored() {
      untouched = written()
      void drop()
    },
  }
}
