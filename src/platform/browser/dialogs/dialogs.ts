import type { AlertInput } from '@ionic/vue'
import type { Dialogs, Labels, Shown } from '../../handset/dialogs.ts'
import type { LifeCycle } from '../../handset/lifeCycle.ts'
import { pending } from '../../pending.ts'

const overlays = () => import('./overlays.ts')

type Overlay = { present(): Promise<void>; dismiss(): Promise<boolean>; onDidDismiss(): Promise<unknown> }
type Question = { title: string; message: string; buttons: string[]; inputs?: AlertInput[] }

const TOAST_MS = { short: 2000, long: 4000 }
const PLACES = { top: 'top', center: 'middle', bottom: 'bottom' } as const
const LABELS: Labels = { done: 'Done', cancel: 'Cancel' }

export function browserDialogs({ onBackButton }: Pick<LifeCycle, 'onBackButton'>): Dialogs {
  /** `dismissed` is the answer of the back button, of a touch beside it, and of a caller that closes it. */
  function show<Answer>(
    dismissed: Answer,
    create: (finish: (answer: Answer) => void) => Promise<Overlay>,
  ): Shown<Answer> {
    const { promise: answer, settle } = pending<Answer>()
    const finish = (result: Answer) => {
      settle(result)
      freeBackButton()
      shown.then((overlay) => overlay.dismiss())
    }
    const close = () => finish(dismissed)
    const freeBackButton = onBackButton(close)
    const shown = create(finish).then(async (overlay) => {
      overlay.onDidDismiss().then(close)
      await overlay.present()
      return overlay
    })
    // A dialog that can't be shown must not leave its caller waiting.
    shown.catch(close)
    return { answer, close }
  }

  const ask = <Answer>(
    { title, message, buttons, inputs = [] }: Question,
    dismissed: Answer,
    read: (button: number, typed: string) => Answer,
  ) =>
    show(dismissed, async (finish) =>
      (await overlays()).alertController.create({
        header: title,
        message,
        inputs,
        cssClass: 'phone-dialog',
        backdropDismiss: false,
        buttons: buttons.map((text, index) => ({
          text,
          handler: (typed) => finish(read(index + 1, typed?.text ?? '')),
        })),
      }),
    )

  const pickIn = (load: () => Promise<{ default: new () => unknown }>, componentProps: object) =>
    show<string | 'cancelled'>('cancelled', async (picked) => {
      const { default: component } = await load()
      return (await overlays()).modalController.create({
        component,
        componentProps: { ...componentProps, picked },
        cssClass: 'phone-sheet',
      })
    })

  /** The shown text's numbers, in its order. */
  function pickWhen<Picked>(
    kind: 'date' | 'time',
    { title, preset, labels = LABELS }: { title: string; preset: string; labels?: Labels },
    read: (numbers: number[]) => Picked,
  ): Shown<Picked | 'cancelled'> {
    const { answer, close } = pickIn(() => import('./PickWhen.vue'), { kind, title, preset, labels })
    return {
      answer: answer.then((text) => (text === 'cancelled' ? text : read(text.match(/\d+/g)!.map(Number)))),
      close,
    }
  }

  return {
    alert: (message, title, button) => ask({ title, message, buttons: [button] }, undefined, () => undefined),
    confirm: (message, title, buttons) => ask({ title, message, buttons }, 0, (button) => button),
    promptText: (message, title, buttons, preset) =>
      ask(
        { title, message, buttons, inputs: [{ name: 'text', type: 'text', value: preset }] },
        { button: 0, text: preset },
        (button, text) => ({ button, text }),
      ),
    async toast(message, length, place) {
      const { toastController } = await overlays()
      const toast = await toastController.create({
        message,
        duration: TOAST_MS[length],
        position: PLACES[place],
      })
      await toast.present()
    },
    pick: ({ title, items, preset, ...labels }) =>
      pickIn(() => import('./PickFromList.vue'), { title, items, preset, labels }),
    pickDate: (title, { year, month, day }, labels) =>
      pickWhen(
        'date',
        { title, preset: `${year}-${two(month)}-${two(day)}T00:00:00`, labels },
        ([year, month, day]) => ({
          year,
          month,
          day,
        }),
      ),
    pickTime: (title, { hour, minute }, labels) =>
      pickWhen('time', { title, preset: `2000-01-01T${two(hour)}:${two(minute)}:00`, labels }, (numbers) => ({
        hour: numbers[3],
        minute: numbers[4],
      })),
    actionSheet: (title, buttons) =>
      show(0, async (finish) =>
        (await overlays()).actionSheetController.create({
          header: title,
          cssClass: 'phone-actions',
          buttons: buttons.map((text, index) => ({ text, handler: () => finish(index + 1) })),
        }),
      ),
  }
}

const two = (number: number) => String(number).padStart(2, '0')
