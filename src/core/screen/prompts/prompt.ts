import { reactive, watch } from 'vue'
import { pending } from '../../../platform/pending.ts'
import { record } from '../../record.ts'
import { translate } from '../../text/translate.ts'

export type PromptField = { inputLabel: string; inputFld: string }

/** Button 0: the prompt went away unanswered, because another took its place or its caller hid it. */
export type Answer = { button: number; inputFld1: string; inputFld2: string }

export type PromptOptions = {
  title: string
  msg?: string
  msg2?: string
  /** One to four, translated as they are shown. */
  buttons: string[]
  /** The place of the button that stands out, in place of the first one. */
  main?: number
  inputFld1?: PromptField
  inputFld2?: PromptField
  /** Offers the link that folds the second message away. */
  showLessLink?: boolean
  /** A picture as a data URL, and what it shows. */
  image?: { url: string; caption: string }
  /** What it tells of is under way meanwhile: a bar moves. */
  showsWork?: boolean
  /** Whoever holds the phone has asked for it: it doesn't wait for the driver. */
  forAnyone?: boolean
  /** Time runs out for an answer: whatever is open makes room, and comes back. */
  isUrgent?: boolean
  /** It is about the drive itself, or rings. Anything else that the app asks by itself waits until the truck stands. */
  evenInMotion?: boolean
}

type Prompt = {
  modalTitle: string
  modalMsg: string
  modalMsg2: string
  hideModalMsg2: boolean
  showLessLink: boolean
  buttons: string[]
  main: number
  /** Both text fields; one without a label isn't shown. */
  fields: [PromptField, PromptField]
  image?: PromptOptions['image']
  showsWork: boolean
  /** By the app itself: it gives way to another prompt, and comes back. */
  isRaised?: boolean
  forAnyone: boolean
  evenInMotion: boolean
  /** What happens to an answer. */
  answered: (answer: Answer) => void
}

/** The one prompt of the app. `count` tells a new one from the one before. */
export const prompt = record<{ count: number; shown?: Prompt; waiting: Prompt[] }>(() => ({
  count: 0,
  waiting: [],
}))

/** Asks the driver about what he has just tapped, and answers with the first press. A prompt that is still open makes room. */
export function modalShowMessage(options: PromptOptions): Promise<Answer> {
  const { asked, answer } = questionOf(options)
  const open = prompt.shown
  show(asked)
  if (open?.isRaised) prompt.waiting.unshift(open)
  else if (open) tell(open, 0)
  return answer
}

export type RaisedPrompt = {
  answer: Promise<Answer>
  /** Answers it with 0, shown or still waiting. Touches no other prompt, and does nothing once it is gone. */
  withdraw(): void
  /** Replaces its second message, as a countdown does every second. */
  setMsg2(text: string): void
}

/** For whatever a timer, the truck or the server makes the app ask: it waits its turn behind the open question. */
export function raisePrompt(options: PromptOptions): RaisedPrompt {
  const { asked, answer } = questionOf(options)
  asked.isRaised = true
  if (options.isUrgent) putInFront(asked)
  else prompt.waiting.push(asked)
  showNext()
  return {
    answer,
    withdraw: () => remove(asked),
    setMsg2(text) {
      asked.modalMsg2 = text
    },
  }
}

function putInFront(asked: Prompt): void {
  prompt.waiting.unshift(asked, ...(prompt.shown ? [prompt.shown] : []))
  prompt.shown = undefined
}

type Exception = 'forAnyone' | 'evenInMotion'

const reasons = new Map<Exception, () => boolean>()

/** What the app asks by itself waits meanwhile, but for those that are marked so. */
export function keepPromptsWhile(isKeeping: () => boolean, { but }: { but: Exception }): void {
  reasons.set(but, isKeeping)
  watch(
    isKeeping,
    () => {
      const open = prompt.shown
      if (open && isKept(open)) {
        prompt.shown = undefined
        prompt.waiting.unshift(open)
      }
      showNext()
    },
    { flush: 'sync' },
  )
}

const isKept = (asked: Prompt) =>
  asked.isRaised && [...reasons].some(([exception, isKeeping]) => !asked[exception] && isKeeping())

function questionOf(options: PromptOptions) {
  const { promise, settle } = pending<Answer>()
  const asked: Prompt = reactive(promptOf(options, settle))
  return { asked, answer: promise }
}

function show(next: Prompt): void {
  prompt.count++
  prompt.shown = next
}

function showNext(): void {
  const next = prompt.waiting.findIndex((waiting) => !isKept(waiting))
  if (!prompt.shown && next >= 0) show(prompt.waiting.splice(next, 1)[0])
}

function remove(gone: Prompt): void {
  if (prompt.shown === gone) prompt.shown = undefined
  prompt.waiting = prompt.waiting.filter((other) => other !== gone)
  tell(gone, 0)
  showNext()
}

const promptOf = (options: PromptOptions, answered: Prompt['answered']): Prompt => ({
  modalTitle: translate(options.title),
  modalMsg: translate(options.msg ?? ''),
  modalMsg2: translate(options.msg2 ?? ''),
  hideModalMsg2: false,
  showLessLink: options.showLessLink ?? false,
  buttons: options.buttons,
  main: options.main ?? 0,
  fields: [fieldOf(options.inputFld1), fieldOf(options.inputFld2)],
  image: options.image,
  showsWork: options.showsWork ?? false,
  forAnyone: options.forAnyone ?? false,
  evenInMotion: options.evenInMotion ?? options.isUrgent ?? false,
  answered,
})

const fieldOf = ({ inputLabel, inputFld }: PromptField = { inputLabel: '', inputFld: '' }) => ({
  inputLabel: translate(inputLabel),
  inputFld,
})

/** The driver pressed a button, the first being 1. */
export function modalButton(index: number): void {
  const pressed = prompt.shown
  if (!pressed) return
  prompt.shown = undefined
  tell(pressed, index)
  showNext()
}

function tell({ answered, fields: [first, second] }: Prompt, button: number): void {
  answered({ button, inputFld1: first.inputFld, inputFld2: second.inputFld })
}

export function showLess(hide: boolean): void {
  if (prompt.shown) prompt.shown.hideModalMsg2 = hide
}
