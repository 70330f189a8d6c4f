import type { Choice } from '../../handset/dialogs.ts'

/** What a dialog shows. One without a message can be dismissed by a touch beside it. */
export type Question = {
  title: string
  message?: string
  field?: 'text' | 'date' | 'time'
  items?: Choice[]
  /** Of the field, or the value of an item. */
  preset?: string
  /** One under the other, in place of buttons. */
  actions?: string[]
  /** The first is the main one. */
  buttons?: string[]
}
