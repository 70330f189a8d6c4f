import { watch } from 'vue'
import { configNumber, configText, storeSettings } from '../../config/settings.ts'
import { type OfficeMessage, officeMessages } from '../../records/carrier/officeMessages.ts'

/** The ids of the unread messages that the driver has had before his eyes in the list. */
const seen = () => configText('SEEN_MESSAGES').split(',').filter(Boolean)
const keep = (ids: string[]) => storeSettings({ SEEN_MESSAGES: ids.join(',') })

/** Unread messages that the driver hasn't seen in the list yet. The server counts the others, too, until they are opened. */
export const unopenedMessages = () => Math.max(0, officeMessages.messagesWaiting - seen().length)

/** The driver sees these messages in the list. It begins with the newest five again each time, so those that he has seen before stay noted. */
export function noteSeen(messages: OfficeMessage[]): void {
  const idOf = ({ MessageID }: OfficeMessage) => String(MessageID)
  const listed = new Set(messages.map(idOf))
  const unread = messages.filter(({ MessageRead }) => !MessageRead)
  void keep([...unread.map(idOf), ...seen().filter((id) => !listed.has(id))])
}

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
      if (waiting < seen().length) void keep(seen().slice(0, waiting))
    },
  )
}

/** After a start, the count of the last run holds until the carrier answers. */
export function recallUnread(): void {
  officeMessages.messagesWaiting = configNumber('UNREAD_MESSAGES')
}
