// What the carrier's office wants from the driver. Written by comms/ and jobs/.
import { record } from '../core/record.ts'

export const officeMessages = record(() => ({
  /** Unread ones; -1 while unknown. */
  messagesWaiting: -1,
  /** The page with the messages is open. */
  inMessages: false,
  /** A question how the driver liked a service; the id is -1 without one. */
  ratingScheduleID: -1,
  ratingMessage: '',
  ratingResponse: '' as '' | 'Great' | 'Poor',
}))
