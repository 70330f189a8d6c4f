/** A dialog that is on the screen. It answers once, even if the caller closes it. */
export type Shown<Answer> = { answer: Promise<Answer>; close(): void }

export type Choice = { text: string; value: string }
export type PickedDate = { year: number; month: number; day: number }
export type PickedTime = { hour: number; minute: number }
export type ToastPlace = 'top' | 'center' | 'bottom'

export type Dialogs = {
  alert(message: string, title: string, button: string): Shown<void>
  /** Answers with the pressed button, the first being 1, or 0 if the dialog was dismissed. */
  confirm(message: string, title: string, buttons: string[]): Shown<number>
  toast(message: string, length: 'short' | 'long', place: ToastPlace): void
  /** Answers with the `value` of the chosen item. */
  pick(list: { title: string; items: Choice[]; preset?: string }): Shown<string | 'cancelled'>
  /** Answers with the day as the driver reads it, not with an instant, which would depend on the phone's time zone. */
  pickDate(title: string, preset: PickedDate): Shown<PickedDate | 'cancelled'>
  pickTime(title: string, preset: PickedTime): Shown<PickedTime | 'cancelled'>
  actionSheet(title: string, buttons: string[]): Shown<number>
}
