import { watch } from 'vue'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'

/** Unread messages that came after the driver last saw the list. The server counts those in the list, too, until they are opened. */
export const unopenedMessages = () =>
  Math.max(0, officeMessages.messagesWaiting - configNumber('UNREAD_MESSAGES_OPENED'))

export const noteOpened = (count: number) => storeSettings({ UNREAD_MESSAGES_OPENED: count })

/**
 * The driver has seen three unread messages in the list, and reads two of them, here or on another phone. Now the server counts one. So of
 * those that he has seen, only one can still be unread, and the next new message shows.
 */
export function followRead(): void {
  watch(
    () => officeMessages.messagesWaiting,
    (waiting) => {
      if (waiting < 0 || waiting === configNumber('UNREAD_MESSAGES')) return
      void storeSettings({ UNREAD_MESSAGES: waiting })
      if (waiting < configNumber('UNREAD_MESSAGES_OPENED')) void noteOpened(waiting)
    },
  )
}

/** After a start, the count of the last run holds until the carrier answers. */
export function recallUnread(): void {
  officeMessages.messagesWaiting = configNumber('UNREAD_MESSAGES')
}
