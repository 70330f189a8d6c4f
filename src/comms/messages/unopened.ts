import { watch } from 'vue'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'

/** Unread messages that the driver hasn't had before his eyes: at the carrier one stays unread until he opens it. */
export const unopenedMessages = () =>
  Math.max(0, officeMessages.messagesWaiting - configNumber('UNREAD_MESSAGES_OPENED'))

export const noteOpened = (count: number) => storeSettings({ UNREAD_MESSAGES_OPENED: count })

/** One that he has read since, here or on another phone, makes room for the next that comes. */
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

/** Those of the last run still wait, also where the carrier can't be reached. */
export function recallUnread(): void {
  officeMessages.messagesWaiting = configNumber('UNREAD_MESSAGES')
}
