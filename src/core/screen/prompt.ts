import { record } from '../record.ts'
import { translate } from '../translate.ts'

/** A text is shown as it is, a label translated. */
export type PromptButton = string | { label: string; noAutoHide?: boolean }
export type PromptField = { inputLabel: string; inputFld: string }

/** Button 0: the prompt went away unanswered, because another took its place or its caller hid it. */
export type Answer = { button: number; inputFld1: string; inputFld2: string }

export type PromptOptions = {
  title: string
  msg?: string
  msg2?: string
  /** One to four. */
  buttons: PromptButton[]
  inputFld1?: PromptField
  inputFld2?: PromptField
  /** Offers the link that folds the second message away. */
  showLessLink?: boolean
  /** A picture as a data URL, and what it shows. */
  image?: { url: string; caption: string }
  /** Hears every press, also those of a button that leaves the prompt open. */
  pressed?: (answer: Answer) => void
}

type Prompt = {
  modalTitle: string
  modalMsg: string
  modalMsg2: string
  hideModalMsg2: boolean
  showLessLink: boolean
  buttons: { label: string; noAutoHide: boolean }[]
  /** Both text fields; one without a label isn't shown. */
  fields: [PromptField, PromptField]
  image?: PromptOptions['image']
  /** What happens to an answer. */
  answered: (answer: Answer) => void
}

/** The one prompt of the app. `count` tells a new one from the one before. */
export const prompt = record<{ count: number; shown?: Prompt }>(() => ({ count: 0 }))

/** Asks the driver and answers with the first press. A prompt that is still open makes room. */
export function modalShowMessage(options: PromptOptions): Promise<Answer> {
  modalHideMessage()
  return new Promise((settle) => {
    prompt.count++
    prompt.shown = promptOf(options, (answer) => {
      // Settled first: a handler that hides the prompt would answer it with 0.
      settle(answer)
      if (answer.button > 0) options.pressed?.(answer)
    })
  })
}

const promptOf = (options: PromptOptions, answered: Prompt['answered']): Prompt => ({
  modalTitle: translate(options.title),
  modalMsg: translate(options.msg ?? ''),
  modalMsg2: translate(options.msg2 ?? ''),
  hideModalMsg2: false,
  showLessLink: options.showLessLink ?? false,
  buttons: options.buttons.map(buttonOf),
  fields: [fieldOf(options.inputFld1), fieldOf(options.inputFld2)],
  image: options.image,
  answered,
})

const fieldOf = ({ inputLabel, inputFld }: PromptField = { inputLabel: '', inputFld: '' }) => ({
  inputLabel: translate(inputLabel),
  inputFld,
})

const buttonOf = (button: PromptButton) =>
  typeof button === 'string'
    ? { label: button, noAutoHide: false }
    : { label: translate(button.label), noAutoHide: button.noAutoHide ?? false }

/** The driver pressed a button, the first being 1. */
export function modalButton(index: number): void {
  const pressed = prompt.shown
  if (!pressed) return
  // Hidden before it is answered: whoever hears the answer may open the next prompt.
  if (!pressed.buttons[index - 1].noAutoHide) prompt.shown = undefined
  answer(pressed, index)
}

export function modalHideMessage(): void {
  const hidden = prompt.shown
  prompt.shown = undefined
  if (hidden) answer(hidden, 0)
}

function answer({ answered, fields: [first, second] }: Prompt, button: number): void {
  answered({ button, inputFld1: first.inputFld, inputFld2: second.inputFld })
}

/** Replaces the second message of the open prompt, as a countdown does every second. */
export function setModalMsg2(text: string): void {
  if (prompt.shown) prompt.shown.modalMsg2 = text
}

export function showLess(hide: boolean): void {
  if (prompt.shown) prompt.shown.hideModalMsg2 = hide
}
