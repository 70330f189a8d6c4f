import { GET_MESSAGES, REPLY_MESSAGE, UPDATE_MESSAGES } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { cleanReason, isEmpty } from '../../core/text/texts.ts'
import { isCommand, messageOf } from '../../jobs/sync/reply/officeNews.ts'
import { lte } from '../../records/carrier/lte.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'
import { listOf, wholeOf } from '../../server/fields.ts'
import { isUnreached, type Reply, type RequestFailure, request } from '../../server/request.ts'

const STEP = 5

/** Replaces the list by the driver's newest messages. */
export async function loadMessages(count = STEP): Promise<boolean> {
  const reply = await request(GET_MESSAGES, { LOADMESSAGECNT: count })
  if (reply.ok) takeList(reply.value)
  else {
    noteFailure('GET_MESSAGES', reply.why)
    // `messagesWaiting` stays: unread messages are still unread without a network.
    Object.assign(officeMessages, { messagesTotal: 0, messagesLoaded: 0 })
  }
  return reply.ok
}

export const getMoreMessages = () => loadMessages(Math.max(0, officeMessages.messagesLoaded) + STEP)

/** Takes the counts from the server. They include the support's orders, which the list leaves out. */
function takeList(reply: Reply): void {
  const messages = listOf(reply.PROMESSAGES).map(messageOf)
  Object.assign(officeMessages, {
    g_ProMessages: messages.filter((message) => !isCommand(message)),
    messagesWaiting: wholeOf(reply.UNREADMESSAGECOUNT),
    messagesTotal: wholeOf(reply.MESSAGECOUNT),
    messagesLoaded: wholeOf(reply.LOADEDMESSAGECOUNT),
  })
}

const messageWith = (id: number) => officeMessages.g_ProMessages.find(({ MessageID }) => MessageID === id)

/** The phone holds only some of the unread messages, so it can't count them anew. */
function countOff(): void {
  officeMessages.messagesWaiting = Math.max(0, officeMessages.messagesWaiting - 1)
}

export async function readMessage(id: number): Promise<void> {
  const message = messageWith(id)
  if (message) message.MessageRead = true
  const reply = await request(UPDATE_MESSAGES, { READMESSAGEID: id })
  if (reply.ok) countOff()
  else noteFailure('UPDATE_MESSAGES', reply.why)
}

export async function removeMessage(id: number): Promise<boolean> {
  const reply = await request(UPDATE_MESSAGES, { DELMESSAGEID: id })
  if (!reply.ok) {
    noteFailure('UPDATE_MESSAGES', reply.why)
    return false
  }
  if (messageWith(id)?.MessageRead === false) countOff()
  officeMessages.g_ProMessages = officeMessages.g_ProMessages.filter(({ MessageID }) => MessageID !== id)
  officeMessages.messagesLoaded = officeMessages.g_ProMessages.length
  officeMessages.messagesTotal--
  return true
}

/**
 * The server takes plain Latin letters only: "à" goes as "a", and a text in Punjabi is `not sent`, as nothing is left of it.
 * `unconfirmed`: no answer came back, so the office may have the message.
 */
export async function sendReply(typed: string, FROMID: number): Promise<'sent' | 'not sent' | 'unconfirmed'> {
  const MSG = cleanReason(typed)
  if (isEmpty(MSG) || !checkConnection()) return 'not sent'
  const reply = await request(REPLY_MESSAGE, { MSG, FROM_NAME: lte.driverName, FROMID })
  if (reply.ok) return 'sent'
  noteFailure('REPLY_MESSAGE', reply.why)
  return isUnreached(reply.why) ? 'unconfirmed' : 'not sent'
}

const noteFailure = (command: string, why: RequestFailure) => deviceLog(`[js] Failed ${command}, ${why}`)
