import type { Choice } from '../../handset/dialogs.ts'

/** What a dialog shows. Without a `message`, a tap beside it dismisses it. */
export type Question = {
  title: string
  message?: string
  field?: 'date' | 'time'
  items?: Choice[]
  /** What the field holds at first, or the value of the item that is chosen. */
  preset?: string
  /** Shown one below the other, in place of `buttons`. */
  actions?: string[]
  /** The first is the main one. */
  buttons?: string[]
}
