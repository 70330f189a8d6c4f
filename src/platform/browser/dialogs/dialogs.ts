import { createApp } from 'vue'
import type { Dialogs, Shown, ToastPlace } from '../../handset/dialogs.ts'
import type { LifeCycle } from '../../handset/lifeCycle.ts'
import { pending } from '../../pending.ts'
import PhoneDialog from './PhoneDialog.vue'
import type { Question } from './question.ts'

const TOAST_MS = { short: 2000, long: 4000 }

let dialogCount = 0

export function browserDialogs(
  { onBackButton }: Pick<LifeCycle, 'onBackButton'>,
  translate = (label: string) => label,
): Dialogs {
  /** Shows a dialog. It answers with button 0 if it goes without a press: by the phone's back button, a tap beside it, or `close`. */
  function ask<Answer>(question: Question, read: (button: number, value: string) => Answer): Shown<Answer> {
    const { promise, settle } = pending<Answer>()
    const place = document.body.appendChild(document.createElement('div'))
    function answer(button: number, value: string): void {
      if (!place.isConnected) return
      settle(read(button, value))
      freeBackButton()
      dialog.unmount()
      place.remove()
    }
    const close = () => answer(0, question.preset ?? '')
    const freeBackButton = onBackButton(close)
    const { title, message, buttons } = question
    const said = {
      title: title && translate(title),
      message: message && translate(message),
      buttons: buttons?.map(translate),
    }
    const dialog = createApp(PhoneDialog, { question: { ...question, ...said }, answer })
    dialog.config.idPrefix = `dialog${dialogCount++}`
    dialog.mount(place)
    return { answer: promise, close }
  }

  const pick = <Picked>(question: Question, read: (value: string) => Picked) =>
    ask({ ...question, buttons: ['Done', 'Cancel'] }, (button, value) =>
      button === 1 ? read(value) : ('cancelled' as const),
    )

  return {
    alert: (message, title, button) => ask({ title, message, buttons: [button] }, () => undefined),
    confirm: (message, title, buttons) => ask({ title, message, buttons }, (button) => button),
    toast,
    pick: (list) => pick(list, (value) => value),
    pickDate: (title, { year, month, day }) =>
      pick({ title, field: 'date', preset: `${year}-${two(month)}-${two(day)}` }, (value) => {
        const [year, month, day] = value.split('-').map(Number)
        return { year, month, day }
      }),
    pickTime: (title, { hour, minute }) =>
      pick({ title, field: 'time', preset: `${two(hour)}:${two(minute)}` }, (value) => {
        const [hour, minute] = value.split(':').map(Number)
        return { hour, minute }
      }),
    actionSheet: (title, actions) => ask({ title, actions }, (button) => button),
  }
}

/**
 * Shows a short note in place of the last one. It never stands in the middle, where it would cover what the driver can tap, nor over an open question:
 * those stand at the bottom.
 */
function toast(message: string, length: keyof typeof TOAST_MS, place: ToastPlace): void {
  const edge = place === 'top' || document.querySelector('.question') ? 'top' : 'bottom'
  document.querySelector(`.toast.${edge}`)?.remove()
  const note = Object.assign(document.createElement('p'), { className: `toast ${edge}`, role: 'alert' })
  document.body.appendChild(note).textContent = message
  setTimeout(() => note.remove(), TOAST_MS[length])
}

const two = (number: number) => String(number).padStart(2, '0')
