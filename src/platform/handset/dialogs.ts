/** A dialog on the screen: it answers once, also when the caller closes it. */
export type Shown<Answer> = { answer: Promise<Answer>; close(): void }

export type Choice = { text: string; value: string }
/** Of the two buttons; "Done" and "Cancel" unless given. */
export type Labels = { done: string; cancel: string }
export type PickedDate = { year: number; month: number; day: number }
export type PickedTime = { hour: number; minute: number }
export type ToastPlace = 'top' | 'center' | 'bottom'

export type Dialogs = {
  alert(message: string, title: string, button: string): Shown<void>
  /** The number of the pressed button from 1; 0 when dismissed. */
  confirm(message: string, title: string, buttons: string[]): Shown<number>
  promptText(
    message: string,
    title: string,
    buttons: string[],
    preset: string,
  ): Shown<{ button: number; text: string }>
  toast(message: string, length: 'short' | 'long', place: ToastPlace): void
  /** Answers with the value of the item. */
  pick(list: { title: string; items: Choice[]; preset?: string } & Labels): Shown<string | 'cancelled'>
  /** The parts as shown, never an instant in the phone's zone. */
  pickDate(title: string, preset: PickedDate, labels?: Labels): Shown<PickedDate | 'cancelled'>
  pickTime(title: string, preset: PickedTime, labels?: Labels): Shown<PickedTime | 'cancelled'>
  actionSheet(title: string, buttons: string[]): Shown<number>
}
