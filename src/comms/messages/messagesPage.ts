/*
 * Holds the state and actions of the messages page: loading the list, opening, deleting and
 * answering. Requests go through `proMessages.ts`, which changes the shared `officeMessages`; the
 * page itself keeps only how the last load went, which message is open and whether a reply is
 * under way. `openMessages` starts the first load at once, and later loads pass through `follow`
 * as well.
 */
import { reactive } from 'vue'
import { record } from '../../core/record.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { popPage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { text } from '../../i18n/text.ts'
import { type OfficeMessage, officeMessages } from '../../records/carrier/officeMessages.ts'
import { getMoreMessages, loadMessages, readMessage, removeMessage, sendReply } from './proMessages.ts'

/**
 * The place of "Yes" among the buttons, counted from 1. With any other answer the message stays.
 */
const YES = 1

const OFFLINE = 'You Must be connected to the internet to send a reply. Please connect and try again.'
const NOT_SENT = {
  'not sent': 'Message Send failed.',
  unconfirmed:
    'No answer came back, so the office may have your message already. Send it again only if it must not be missed.',
}
const NOT_DELETED = 'The message could not be deleted. Check your internet connection and try again.'

/** Answers that the driver has begun and not sent. They outlive the page. Key: id of the message. */
const state = record(() => ({ drafts: {} as Record<number, string> }))

export function openMessages() {
  const page = reactive({
    /** The last request for the list. */
    load: 'running' as 'running' | 'done' | 'failed',
    /** The message that the driver reads; undefined while he sees the list. */
    opened: undefined as OfficeMessage | undefined,
    // Reads the draft of the opened message, so changing `opened` changes the text too. It is
    // empty while the list shows.
    get reply(): string {
      return (this.opened && state.drafts[this.opened.MessageID]) ?? ''
    },
    // Typing goes straight into the drafts, so closing a message has nothing to save.
    set reply(typed: string) {
      if (this.opened) state.drafts[this.opened.MessageID] = typed
    },
    isSending: false,
  })
  // The former list stays until an answer comes. `getMoreMessages` raises the -1 to 0, so even
  // then it asks for 5 messages, not 4.
  Object.assign(officeMessages, { messagesTotal: 0, messagesLoaded: -1 })
  void follow(loadMessages())

  async function follow(load: Promise<boolean>): Promise<void> {
    page.load = 'running'
    page.load = (await load) ? 'done' : 'failed'
  }

  /** A message counts as read once it is opened. */
  function openMessage(message: OfficeMessage): void {
    page.opened = message
    // Not awaited, so the text shows at once. Skipping read messages keeps the unread count from
    // being lowered twice for one message.
    if (!message.MessageRead) void readMessage(message.MessageID)
  }

  function closeMessage(): void {
    page.opened = undefined
  }

  async function deleteMessage({ MessageID }: OfficeMessage): Promise<void> {
    const question = 'Are you sure you want to delete this message?'
    if ((await confirmMessage(question, 'DELETE MESSAGE', ['Yes', 'No'])) !== YES) return
    if (!(await removeMessage(MessageID))) return showMessage(NOT_DELETED, 'DELETE MESSAGE', 'Ok')
    closeMessage()
    const { g_ProMessages, messagesTotal } = officeMessages
    // By now `messagesLoaded` is 0, so this fetches the newest five of those that remain with the
    // office.
    if (g_ProMessages.length === 0 && messagesTotal > 0) await follow(getMoreMessages())
  }

  async function leaveReply(): Promise<void> {
    const { opened } = page
    // `opened` is held from here on, since `page.opened` can change during the request.
    // `isSending` keeps a second tap from sending the reply twice.
    if (!opened || page.isSending) return
    if (!checkConnection()) return showMessage(OFFLINE, 'REPLY MESSAGE', 'Ok')
    page.isSending = true
    const outcome = await sendReply(page.reply, opened.FromID)
    page.isSending = false
    // Returning here leaves the draft and the opened message as they are, so the driver can try
    // again.
    if (outcome !== 'sent') return showMessage(text(NOT_SENT[outcome]), 'REPLY MESSAGE', 'Ok')
    showToast('Message Sent.', 'long')
    delete state.drafts[opened.MessageID]
    // While the answer was on its way, the driver may have opened another message.
    if (page.opened?.MessageID === opened.MessageID) closeMessage()
  }

  return {
    page,
    refresh: () => follow(loadMessages()),
    getMoreMessages: () => follow(getMoreMessages()),
    openMessage,
    closeMessage,
    deleteMessage,
    leaveReply,
    leaveMessages: () => void popPage(),
  }
}
