import { computed, nextTick, reactive } from 'vue'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import type { PageName } from '../../core/screen/pages/pageNames.ts'
import { closePage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { whyNotNow } from '../../engine/motion/motionGate.ts'

export type FormPage<Form extends object, Field extends string> = {
  name: PageName
  form: Form
  /** What the driver enters himself, and what tells this form from another one of the same page. */
  entries: readonly (keyof Form)[]
  /** Why a field is refused. */
  missing: () => Partial<Record<Field, string>>
  /** Whether it is stored. */
  save: () => Promise<boolean>
  /** Before his entries are lost: the question, and its title. */
  question?: [string, string]
  discarded?: () => void
}

const LEAVE: [string, string] = ['Do you want to leave without saving?', 'NOT SAVED']

/** What drivers had entered when they left a page in a moving truck. */
const waiting = record<Record<string, object>>(() => ({}))

/**
 * The ways out of a page on which the driver writes something down. He may always leave: he is asked before anything is lost,
 * and in a moving truck, where nobody reads a question, it waits until he opens the page again.
 */
export function openForm<Form extends object, Field extends string>(given: FormPage<Form, Field>) {
  const { name, form, entries, missing, save, question = LEAVE, discarded } = given
  const ways = reactive({ isSaving: false, isRefused: false })
  const entered = () => Object.fromEntries(entries.map((entry) => [entry, form[entry]]))

  let untouched = JSON.stringify(entered())
  const key = JSON.stringify([getPeopleID(), name, untouched])
  Object.assign(form, waiting[key])
  delete waiting[key]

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
      if (whyNotNow('truck moves')) waiting[key] = entered()
      else if ((await confirmMessage(...question, ['Discard', 'Keep'])) === 1) discarded?.()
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
