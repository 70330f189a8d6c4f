// Messages and questions of the carrier's office for the driver. Written by comms/ and jobs/.
import { record } from '../../core/record.ts'

export type OfficeMessage = {
  MessageID: number
  /** May hold markup. A message that begins with "!!CMD|" is a command of the carrier's support. */
  Message: string
  ScheduleID: number
  /** The sender, who gets the reply. */
  FromID: number
  /** The pace at which it is read out. */
  Speed: number
  MessageRead: boolean
}

export const officeMessages = record(() => ({
  g_ProMessages: [] as OfficeMessage[],
  /** How many changes of his log the driver has still to accept or reject. */
  changeRequestCount: 0,
  /** How many messages are unread; -1 while unknown. */
  messagesWaiting: -1,
  /** How many messages the server holds for the driver, and how many of them have come. `messagesLoaded` is -1 before the first answer. */
  messagesTotal: 0,
  messagesLoaded: -1,
  /** The office asks how the driver liked a service. The id is -1 if it doesn't. */
  ratingScheduleID: -1,
  ratingMessage: '',
  ratingResponse: '' as '' | 'Great' | 'Poor',
}))
