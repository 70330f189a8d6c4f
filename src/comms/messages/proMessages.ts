import { GET_MESSAGES, REPLY_MESSAGE, UPDATE_MESSAGES } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { cleanReason, isEmpty } from '../../core/text/texts.ts'
import { isCommand, messageOf } from '../../jobs/sync/reply/officeNews.ts'
import { lte } from '../../records/carrier/lte.ts'
import { type OfficeMessage, officeMessages } from '../../records/carrier/officeMessages.ts'
import { listOf, wholeOf } from '../../server/fields.ts'
import { isUnreached, type Reply, type RequestFailure, request } from '../../server/request.ts'
import { noteOpened } from './unopened.ts'

const STEP = 5

/** The driver's newest messages. Each load replaces the list. */
export async function loadMessages(count = STEP): Promise<boolean> {
  const reply = await request(GET_MESSAGES, { LOADMESSAGECNT: count })
  if (reply.ok) takeList(reply.value)
  // Those that wait go on waiting for him.
  else if (noteUnreached('GET_MESSAGES', reply.why))
    Object.assign(officeMessages, { messagesTotal: 0, messagesLoaded: 0 })
  return reply.ok
}

export const getMoreMessages = () => loadMessages(Math.max(0, officeMessages.messagesLoaded) + STEP)

/** The counts are the server's: it also counts the commands, which nobody is shown. */
function takeList(reply: Reply): void {
  const messages = listOf(reply.PROMESSAGES).map(messageOf)
  void noteOpened(messages.filter(isUnread).length)
  Object.assign(officeMessages, {
    g_ProMessages: messages.filter((message) => !isCommand(message)),
    messagesWaiting: wholeOf(reply.UNREADMESSAGECOUNT),
    messagesTotal: wholeOf(reply.MESSAGECOUNT),
    messagesLoaded: wholeOf(reply.LOADEDMESSAGECOUNT),
  })
}

const isUnread = ({ MessageRead }: OfficeMessage) => !MessageRead
const countUnread = () => officeMessages.g_ProMessages.filter(isUnread).length

export async function readMessage(id: number): Promise<void> {
  const message = officeMessages.g_ProMessages.find(({ MessageID }) => MessageID === id)
  if (message) message.MessageRead = true
  const reply = await request(UPDATE_MESSAGES, { READMESSAGEID: id })
  if (reply.ok) officeMessages.messagesWaiting = countUnread()
  else noteUnreached('UPDATE_MESSAGES', reply.why)
}

export async function removeMessage(id: number): Promise<boolean> {
  const reply = await request(UPDATE_MESSAGES, { DELMESSAGEID: id })
  if (!reply.ok && noteUnreached('UPDATE_MESSAGES', reply.why)) return false
  if (reply.ok) takeOut(id)
  officeMessages.messagesWaiting = countUnread()
  return reply.ok
}

/** A list that has come since may lack it already, and its counts with it. */
function takeOut(id: number): void {
  const left = officeMessages.g_ProMessages.filter(({ MessageID }) => MessageID !== id)
  if (left.length === officeMessages.g_ProMessages.length) return
  officeMessages.g_ProMessages = left
  officeMessages.messagesLoaded = left.length
  officeMessages.messagesTotal--
}

/**
 * `not sent` also when nothing of it is left: the server takes plain Latin letters only. `unconfirmed` where the office may have it, and
 * only its answer was lost.
 */
export async function sendReply(typed: string, FROMID: number): Promise<'sent' | 'not sent' | 'unconfirmed'> {
  const MSG = cleanReason(typed)
  if (isEmpty(MSG) || !checkConnection()) return 'not sent'
  const reply = await request(REPLY_MESSAGE, { MSG, FROM_NAME: lte.driverName, FROMID })
  if (reply.ok) return 'sent'
  return noteUnreached('REPLY_MESSAGE', reply.why) ? 'unconfirmed' : 'not sent'
}

function noteUnreached(command: string, why: RequestFailure): boolean {
  if (isUnreached(why)) deviceLog(`[js] Failed ${command}, ${why}`)
  return isUnreached(why)
}
