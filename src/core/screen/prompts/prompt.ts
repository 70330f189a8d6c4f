// The app asks one question at a time. `modalShowMessage` asks about what the driver has just tapped, at once. `raisePrompt` asks what a
// timer, the truck or the server makes the app ask: such a raised prompt waits for its turn.
import { reactive, watch } from 'vue'
import { pending } from '../../../platform/pending.ts'
import { record } from '../../record.ts'
import { translate } from '../../text/translate.ts'

export type PromptField = { inputLabel: string; inputFld: string }

/** `button` is 1 for the first one. 0: the prompt went away unanswered, because another took its place or its caller withdrew it. */
export type Answer = { button: number; inputFld1: string; inputFld2: string }

export type PromptOptions = {
  title: string
  msg?: string
  msg2?: string
  /** One to four labels. They are translated here. */
  buttons: string[]
  /** Which button stands out, counted from 0. It is the first one by default. */
  main?: number
  inputFld1?: PromptField
  inputFld2?: PromptField
  /** Shows a link that hides the second message. */
  showLessLink?: boolean
  /** `url` is a data URL. */
  image?: { url: string; caption: string }
  /** Shows a moving bar: the work that the message tells of is under way. */
  showsWork?: boolean
  /** Also shown to an officer who holds the phone. Any other raised prompt waits until the driver has it back. */
  forAnyone?: boolean
  /** An answer is needed in time: an open prompt makes room for this one, and comes back after it. */
  isUrgent?: boolean
  /**
   * Shown while the truck moves or the driver types, as a question about the drive itself, or a call. Any other raised prompt waits until it stands, and
   * he has paused.
   */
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
  /** Asked by `raisePrompt`: it gives way to a prompt that the driver's tap opens, and comes back after it. */
  isRaised?: boolean
  forAnyone: boolean
  evenInMotion: boolean
  /** Hands the answer to whoever has asked. */
  answered: (answer: Answer) => void
}

/** Only one prompt is shown at a time. `count` grows with each, so that the screen draws a new dialog for it. */
export const prompt = record<{ count: number; shown?: Prompt; waiting: Prompt[] }>(() => ({
  count: 0,
  waiting: [],
}))

/**
 * Asks the driver about what he has just tapped. An open prompt makes room at once: a raised one comes back later, one that a tap had
 * opened is answered with 0.
 */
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
  /** Takes this prompt away, shown or still waiting, and answers it with 0. Does nothing once it has been answered. */
  withdraw(): void
  /** Replaces the second message, as a countdown does every second. */
  setMsg2(text: string): void
}

/** Asks what a timer, the truck or the server makes the app ask. The prompt waits until no other is open. */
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

/** Raised prompts wait while `isKeeping()` is true, except those marked with `but`: in a moving truck, those with `evenInMotion`. */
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

const promptOf = (
  {
    title,
    msg = '',
    msg2 = '',
    buttons,
    main = 0,
    inputFld1,
    inputFld2,
    showLessLink = false,
    image,
    showsWork = false,
    forAnyone = false,
    isUrgent = false,
    evenInMotion = isUrgent,
  }: PromptOptions,
  answered: Prompt['answered'],
): Prompt => ({
  modalTitle: translate(title),
  modalMsg: translate(msg),
  modalMsg2: translate(msg2),
  hideModalMsg2: false,
  showLessLink,
  buttons,
  main,
  fields: [fieldOf(inputFld1), fieldOf(inputFld2)],
  image,
  showsWork,
  forAnyone,
  evenInMotion,
  answered,
})

const fieldOf = ({ inputLabel, inputFld }: PromptField = { inputLabel: '', inputFld: '' }) => ({
  inputLabel: translate(inputLabel),
  inputFld,
})

/** The driver has pressed a button; the first is 1. */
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
