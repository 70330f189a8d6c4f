// What the carrier's office wants from the driver. Written by comms/ and jobs/.
import { record } from '../../core/record.ts'

export type OfficeMessage = {
  MessageID: number
  /** May hold markup. One that begins with "!!CMD|" is a command of the support. */
  Message: string
  ScheduleID: number
  /** Who gets the reply. */
  FromID: number
  /** The pace at which it is read out. */
  Speed: number
  MessageRead: boolean
}

export const officeMessages = record(() => ({
  g_ProMessages: [] as OfficeMessage[],
  /** Changes of the log that wait for the driver's yes. */
  changeRequestCount: 0,
  /** Unread ones; -1 while unknown. */
  messagesWaiting: -1,
  /** Those that the server holds for the driver, and how many of them it has sent: -1 before the first answer. */
  messagesTotal: 0,
  messagesLoaded: -1,
  /** A question how the driver liked a service; the id is -1 without one. */
  ratingScheduleID: -1,
  ratingMessage: '',
  ratingResponse: '' as '' | 'Great' | 'Poor',
}))
