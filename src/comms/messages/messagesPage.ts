import { reactive } from 'vue'
import { record } from '../../core/record.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { popPage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { text } from '../../i18n/text.ts'
import { type OfficeMessage, officeMessages } from '../../records/carrier/officeMessages.ts'
import { getMoreMessages, loadMessages, readMessage, removeMessage, sendReply } from './proMessages.ts'
import './texts.ts'

const YES = 1

const NOT_SENT = { 'not sent': 'Message Send failed.', unconfirmed: 'messages.unconfirmed' }

/** What he has written and not sent, by its message: it waits for him, whatever he does meanwhile. */
const state = record(() => ({ drafts: {} as Record<number, string> }))

export function openMessages() {
  const page = reactive({
    /** What the last request for the list came to. */
    load: 'running' as 'running' | 'done' | 'failed',
    /** The message that is being answered. */
    answered: undefined as OfficeMessage | undefined,
    get reply(): string {
      return (this.answered && state.drafts[this.answered.MessageID]) ?? ''
    },
    set reply(typed: string) {
      if (this.answered) state.drafts[this.answered.MessageID] = typed
    },
    isSending: false,
  })
  Object.assign(officeMessages, { messagesTotal: 0, messagesLoaded: -1 })
  void follow(loadMessages())

  async function follow(load: Promise<boolean>): Promise<void> {
    page.load = 'running'
    page.load = (await load) ? 'done' : 'failed'
  }

  const isSure = async (title: string, question: string) =>
    (await confirmMessage(question, title, ['Yes', 'No'])) === YES

  async function markMessageRead({ MessageID }: OfficeMessage): Promise<void> {
    const question = 'Are you sure you want to mark this message as "Read"?'
    if (await isSure('MARK MESSAGE', question)) await readMessage(MessageID)
  }

  async function deleteMessage({ MessageID }: OfficeMessage): Promise<void> {
    const question = 'Are you sure you want to delete this message?'
    if (!(await isSure('DELETE MESSAGE', question))) return
    if (!(await removeMessage(MessageID)))
      return showMessage(text('messages.notDeleted'), 'DELETE MESSAGE', 'Ok')
    const { g_ProMessages, messagesTotal } = officeMessages
    if (g_ProMessages.length === 0 && messagesTotal > 0) await follow(getMoreMessages())
  }

  async function replyMessage(message: OfficeMessage): Promise<void> {
    if (!checkConnection()) {
      await showMessage(
        'You Must be connected to the internet to send a reply. Please connect and try again.',
        'REPLY MESSAGE',
        'Ok',
      )
      return
    }
    page.answered = message
  }

  function closeReply(): void {
    page.answered = undefined
  }

  async function leaveReply(): Promise<void> {
    const { answered } = page
    if (!answered || page.isSending) return
    page.isSending = true
    const outcome = await sendReply(page.reply, answered.FromID)
    page.isSending = false
    if (outcome !== 'sent') return showMessage(text(NOT_SENT[outcome]), 'REPLY MESSAGE', 'Ok')
    showToast('Message Sent.', 'long')
    delete state.drafts[answered.MessageID]
    // He may have gone back meanwhile, and be answering another one.
    if (page.answered?.MessageID === answered.MessageID) closeReply()
  }

  return {
    page,
    refresh: () => follow(loadMessages()),
    getMoreMessages: () => follow(getMoreMessages()),
    markMessageRead,
    deleteMessage,
    replyMessage,
    closeReply,
    leaveReply,
    leaveMessages: () => void popPage(),
  }
}
