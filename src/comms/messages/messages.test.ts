/*
 * Plays a driver's use of the messages page against a simulated office. Each test opens the page,
 * acts through the functions that `openMessages` returns, and then compares the page, the shared
 * `officeMessages` and what the carrier holds. Dialogs are answered by the test, and trouble on
 * the line is switched on with `suffer`, mostly after the first list has come.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Driver } from '../../../sim/carrier/company.ts'
import { write } from '../../../sim/carrier/dispatch.ts'
import { unpack } from '../../../sim/carrier/envelope.ts'
import { office } from '../../../sim/office.ts'
import { GET_MESSAGES } from '../../core/commands.ts'
import { resetToPages, topPage } from '../../core/screen/pages/pageStack.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { openMessages } from './messagesPage.ts'

let at: Awaited<ReturnType<typeof office>>
let dale: Driver

/** Nine messages, the last being the carrier's welcome. */
beforeEach(async () => {
  at = await office()
  dale = at.carrier.driver('Dale')
  for (const dock of [1, 2, 3, 4, 5, 6, 7, 8]) write(at.carrier.holdings, dale, `Dock ${dock}`)
})

/**
 * `openMessages` starts the first request without waiting for it, so the list is there only once
 * everything has settled.
 */
async function opened() {
  const messages = openMessages()
  await at.time.settled()
  return messages
}

/**
 * Six letters are enough to tell them apart: "Dock 8", or "Good m" for the welcome.
 */
const shown = () => officeMessages.g_ProMessages.map(({ Message }) => Message.slice(0, 6))
const counts = () => {
  const { messagesWaiting, messagesTotal, messagesLoaded } = officeMessages
  return { messagesWaiting, messagesTotal, messagesLoaded }
}
/**
 * Finds only what is loaded at this moment: after the first request "Dock 5" is there, "Dock 4" is
 * not.
 */
const message = (text: string) => officeMessages.g_ProMessages.find(({ Message }) => Message === text)!

/** The numbers of messages that the phone asks for. */
function wanted(): unknown[] {
  // Puts a listener before the present server and passes each request on unchanged. Requests made
  // before this call are not in the list.
  const { server } = at.phone.http
  const asked: unknown[] = []
  at.phone.http.server = (url, body) => {
    const { FUNC, LOADMESSAGECNT } = unpack(body).fields
    if (FUNC === GET_MESSAGES) asked.push(LOADMESSAGECNT)
    return server(url, body)
  }
  return asked
}

test('the newest five come first, then five more; commands of the support are not shown', async () => {
  write(at.carrier.holdings, dale, '!!CMD|3')
  const { getMoreMessages } = await opened()
  // Five were loaded, but the newest of them is the support's command, which `takeList` leaves
  // out.
  expect(shown()).toEqual(['Dock 8', 'Dock 7', 'Dock 6', 'Dock 5'])
  // The server's counts include the command: nine messages and one command make 10.
  expect(counts()).toEqual({ messagesWaiting: 10, messagesTotal: 10, messagesLoaded: 5 })
  await getMoreMessages()
  // This asks for 5 + 5 = 10 messages. Without the command nine are left to show.
  expect(shown()).toHaveLength(9)
})

test.each([
  { when: 'the office refuses', kind: 'refuses' },
  { when: 'the line is dead', kind: 'down' },
] as const)('when $when, the list stays and he can try again', async ({ kind }) => {
  await opened()
  // Differs from the nine that the server would count, so the check below notices if the failed
  // request touches it.
  officeMessages.messagesWaiting = 3
  at.carrier.suffer({ kind })
  const { page, getMoreMessages } = await opened()
  expect([page.load, shown().length, counts().messagesWaiting]).toEqual(['failed', 5, 3])

  at.carrier.suffer()
  const asked = wanted()
  await getMoreMessages()
  // The failure has set `messagesLoaded` to 0, so the next attempt asks for 0 + 5 and not for ten.
  expect([page.load, asked]).toEqual(['done', [5]])
})

test('what he opens is read, and he deletes another, though the list has changed since he tapped', async () => {
  const { openMessage, deleteMessage } = await opened()
  openMessage(message('Dock 6'))
  const deleting = deleteMessage(message('Dock 8'))
  // The question is still open here. Turning the list round would make a deletion by position hit
  // the wrong message, while one by id still finds Dock 8.
  officeMessages.g_ProMessages = officeMessages.g_ProMessages.toReversed()
  at.phone.dialogs.answer('Yes')
  await deleting
  const held = at.carrier.holdings.messages[dale.id]
  expect(held.filter(({ MessageRead }) => MessageRead)).toMatchObject([{ Message: 'Dock 6' }])
  expect(held.map(({ Message }) => Message)).not.toContain('Dock 8')
  // Of nine unread messages, one was opened and one was deleted unread, which leaves 7. The total
  // goes from 9 to 8, and the loaded ones from 5 to 4.
  expect(counts()).toEqual({ messagesWaiting: 7, messagesTotal: 8, messagesLoaded: 4 })
})

test('he learns that a message could not be deleted', async () => {
  const { deleteMessage } = await opened()
  at.carrier.suffer({ kind: 'down' })
  at.phone.dialogs.answer('Yes')
  // Not awaited yet, because the deletion ends only when the driver has closed the box that tells
  // of the failure.
  const deleting = deleteMessage(message('Dock 8'))
  await at.time.settled()
  expect(at.phone.dialogs.open).toMatchObject([{ title: 'DELETE MESSAGE', choices: ['Ok'] }])
  at.phone.dialogs.answer('Ok')
  await deleting
  expect(shown()).toContain('Dock 8')
})

test('with the last one on the phone deleted, the next come', async () => {
  const { deleteMessage } = await opened()
  // Goes through the five that were loaded at the start. Deleting the fifth empties the list,
  // which makes the page ask for the next ones.
  for (const one of [...officeMessages.g_ProMessages]) {
    at.phone.dialogs.answer('Yes')
    await deleteMessage(one)
  }
  expect(shown()).toEqual(['Dock 3', 'Dock 2', 'Dock 1', 'Good m'])
})

test('when the next ones can not be loaded, he is not told that there are none', async () => {
  const { page, deleteMessage } = await opened()
  // With a single message left on the phone, its deletion empties the list while the office still
  // holds eight others.
  officeMessages.g_ProMessages = [message('Dock 8')]
  const { server } = at.phone.http
  // Only the request for the list goes unanswered. The deletion must succeed, or the page would
  // never ask for more.
  at.phone.http.server = (url, body) =>
    unpack(body).fields.FUNC === GET_MESSAGES ? undefined : server(url, body)
  at.phone.dialogs.answer('Yes')
  await deleteMessage(message('Dock 8'))
  expect([shown(), page.load]).toEqual([[], 'failed'])
})

// In the first row the colon becomes a full stop and the question mark is dropped. In the second
// nothing is left to send. With lost replies the office has the message although the phone can't
// know it, so the wording differs from a plain failure.
test.each([
  { typed: 'There at 10:30, dock 4?', said: 'Message Sent.', sent: ['There at 10.30, dock 4'], open: false },
  { typed: 'ਮੈਂ ਆ ਰਿਹਾ ਹਾਂ', said: 'Message Send failed.', sent: [], open: true },
  {
    typed: 'At noon',
    trouble: { kind: 'refuses' } as const,
    said: 'Message Send failed.',
    sent: [],
    open: true,
  },
  {
    typed: 'At ten',
    trouble: { kind: 'loses replies' } as const,
    said: expect.stringContaining('the office may have your message already'),
    sent: ['At ten'],
    open: true,
  },
])('an answer: $typed', async ({ typed, trouble, said, sent, open }) => {
  const { page, openMessage, leaveReply } = await opened()
  openMessage(message('Dock 8'))
  await at.time.settled()
  // The trouble starts after the message has been opened, so that it meets the reply alone. Rows
  // without `trouble` pass undefined.
  at.carrier.suffer(trouble)
  page.reply = typed
  const leaving = leaveReply()
  await at.time.settled()
  const { open: questions, toasts } = at.phone.dialogs
  // Success shows as a toast and failure as a dialog. Joined, they prove that the driver is told
  // exactly one thing.
  expect([...questions, ...toasts].map(({ message }) => message)).toEqual([said])
  // `leaveReply` waits for the dialog to be closed, but not for a toast.
  if (open) at.phone.dialogs.answer('Ok')
  await leaving
  // A reply that failed stays open with its text, to be sent again. One that was sent closes the
  // message and loses its draft.
  expect([page.opened !== undefined, page.reply]).toEqual([open, open ? typed : ''])
  const { replies = [] } = at.carrier.holdings.received
  expect(replies.map(({ MSG }) => MSG)).toEqual(sent)
  // The reply goes to the `FromID` of the opened message. For rows that send nothing the list is
  // empty, and `every` holds.
  expect(replies.every(({ FROMID }) => FROMID === 50100)).toBe(true)
})

test('an unfinished answer waits for its own message, also when he leaves the page in a moving truck', async () => {
  const { page, openMessage, closeMessage, leaveMessages } = await opened()
  openMessage(message('Dock 8'))
  page.reply = 'There at'
  closeMessage()
  openMessage(message('Dock 7'))
  // Drafts are kept by message id, so the text begun for Dock 8 must not appear under Dock 7.
  expect(page.reply).toBe('')
  closeMessage()

  setLastPosition({ at: Date.now(), speed: 20, speedAt: Date.now() })
  await resetToPages('home', 'messages')
  leaveMessages()
  await at.time.settled()
  expect(topPage()).toBe('home')
  // This is a new page object, so the text can only come from the drafts kept outside it.
  const again = openMessages()
  again.openMessage(message('Dock 8'))
  expect(again.page.reply).toBe('There at')
})

test('an answer that arrives late leaves the next one alone', async () => {
  const { page, openMessage, closeMessage, leaveReply } = await opened()
  openMessage(message('Dock 8'))
  page.reply = 'There at noon'
  const leaving = leaveReply()
  // The driver moves on while the reply to Dock 8 is still on its way.
  closeMessage()
  openMessage(message('Dock 7'))
  page.reply = 'Not today'
  await at.time.settled()
  at.phone.dialogs.answer('Ok')
  await leaving
  // The finished reply may delete only its own draft, and close the message only if it is still
  // the one it answered.
  expect([page.opened?.Message, page.reply]).toEqual(['Dock 7', 'Not today'])
})

test('an answer without a network waits for one', async () => {
  const { page, openMessage, leaveReply } = await opened()
  openMessage(message('Dock 8'))
  page.reply = 'There at noon'
  at.phone.network.switchTo('none')
  // Closes the box that says he is offline. `leaveReply` shows it before it sends anything, so the
  // text remains.
  at.phone.dialogs.answer('Ok')
  await leaveReply()
  expect([page.opened?.Message, page.reply]).toEqual(['Dock 8', 'There at noon'])
})
