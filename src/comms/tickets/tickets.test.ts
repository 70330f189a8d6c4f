/*
 * Checks the rules for a ticket's text on plain strings, then follows whole tickets through page,
 * database and a simulated server. `ticket` opens a filled-in page within a simulated day and
 * hands back both, so that a test can switch the network, let time pass and look at dialogs and
 * the page stack. Calls that may end in a dialog are started with `void`, as they finish only when
 * somebody closes it.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
import { pageStack, pushPage } from '../../core/screen/pages/pageStack.ts'
import { MINUTE } from '../../core/text/units.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { askForPhoneEntry, openTicketPage } from './ticketPage.ts'
import { cleanDetails, faultOf, notesOf } from './ticketText.ts'

const PHONE = '(417) 555-0123'
/**
 * The sentence has exactly 30 characters, the shortest length allowed. A count of 29 cuts off its
 * last letter, and 35 adds five full stops.
 */
const letters = (count: number) => 'The screen stays dark at night'.padEnd(count, '.').slice(0, count)

// A phone number in the details takes 14 off their length. With 31 letters, ` 555-0199` makes 40,
// which leaves 26 and is too short; with 35 it makes 44, which leaves exactly 30. The pair with
// “damns” and “damnation” shows that a harmless longer word passes. The contact needs ten digits,
// and `(417) 555-012` has nine.
test.each([
  { details: letters(30), contact: PHONE, fault: undefined },
  { details: letters(29), contact: PHONE, fault: 'too short' },
  { details: `${letters(31)} 555-0199`, contact: PHONE, fault: 'too short' },
  { details: `${letters(35)} 555-0199`, contact: PHONE, fault: undefined },
  { details: `${letters(30)} damns it`, contact: PHONE, fault: 'bad language' },
  { details: `${letters(30)} damnation`, contact: PHONE, fault: undefined },
  { details: letters(30), contact: '(417) 555-012', fault: 'no contact' },
  { details: letters(30), contact: '', fault: 'no contact' },
])('"$details" from "$contact": $fault', ({ details, contact, fault }) => {
  expect(faultOf(details, contact)).toBe(fault)
})

test('white space around a description and runs of spaces in it say nothing', () => {
  // Inside the text only runs of spaces shrink, so the line break stays. At the ends `trim` takes
  // the tab and the line break as well.
  expect(cleanDetails(' \n It   says    "no link".\nStill.\t ')).toBe('It says "no link".\nStill.')
})

const DETAILS = "It says 'no link' since I changed the truck"

/**
 * Pushes the page onto the stack first, as `isOpen` looks there; `openTicketPage` only makes the
 * page's state. The details have 43 characters and pass the check.
 */
async function ticket(contact = PHONE) {
  const day = await simulatedDay()
  await pushPage('ticket')
  const opened = openTicketPage()
  Object.assign(opened.page, { ticketDetails: DETAILS, driverContact: contact })
  return { ...day, ...opened }
}
const isOpen = () => pageStack.pages.some(({ name }) => name === 'ticket')

test('a ticket reaches the support with what the app knows', async () => {
  const { exitTicket, time, server } = await ticket()
  void exitTicket()
  // `exitTicket` doesn't wait for the upload, so the server can have the ticket only after some
  // time has passed.
  await time.passes(MINUTE)
  expect(isOpen()).toBe(false)
  const [sent] = server.holdings.received.tickets
  expect(sent.NOTES).toBe(notesOf(DETAILS, PHONE))
  expect(JSON.parse(String(sent.SNAPSHOT))).toHaveProperty('mobileSettings')
})

test('who goes back in a moving truck finds what he wrote; after “Cancel” it is gone', async () => {
  const { leave, cancelTicket } = await ticket()
  // A moving truck must not keep the driver from leaving the page.
  setLastPosition({ at: Date.now(), speed: 20, speedAt: Date.now() })
  await leave()
  // Opening the page a second time shows what the draft has kept, as each opening builds a new
  // page object on it.
  expect([isOpen(), openTicketPage().page.ticketDetails]).toEqual([false, DETAILS])
  await cancelTicket()
  expect(openTicketPage().page).toMatchObject({ ticketDetails: '', driverContact: PHONE })
})

test('written offline, it goes when there is a network again', async () => {
  const { exitTicket, time, phone, server } = await ticket()
  phone.network.switchTo('none')
  void exitTicket()
  // The dialog is still open here, so `exitTicket` hasn't finished, yet the page has already
  // closed behind it.
  await time.settled()
  expect(phone.dialogs.open.map(({ title }) => title)).toEqual(['NO INTERNET'])
  expect(isOpen()).toBe(false)
  phone.network.switchTo('4g')
  await time.passes(2 * MINUTE)
  expect(server.holdings.received.tickets).toHaveLength(1)
})

test('one that the phone cannot store stays on the page, and no word says that it was saved', async () => {
  const { exitTicket, page, phone } = await ticket()
  // Offline, a run that wrongly went on to `sendOrTell` would open the message that the ticket was
  // saved. The empty list of dialogs below thus proves that it stopped before.
  phone.network.switchTo('none')
  await db.write('DROP TABLE tickets')
  await exitTicket()
  expect([isOpen(), page.fault, page.ticketDetails]).toEqual([true, 'not stored', DETAILS])
  expect(phone.dialogs.open).toEqual([])
})

test.each([
  { answer: 'ALLOW', agreed: 1 },
  { answer: 'DISALLOW', agreed: 0 },
])('on Android the driver answers $answer', async ({ answer, agreed }) => {
  const { driver, phone, time } = await ticket()
  const details = await phone.device.details()
  // Only the platform changes; on another one `askForPhoneEntry` returns without asking.
  phone.device.details = async () => ({ ...details, platform: 'Android' })
  driver.answers(answer)
  void askForPhoneEntry()
  await time.settled()
  expect([configNumber('AGREE_PHONE_ENTRY'), isOpen()]).toEqual([agreed, agreed === 1])
  // After ALLOW no dialog is left, 1 - 1 = 0. After DISALLOW one stays open, 1 - 0 = 1: the
  // message that a number is required.
  expect(phone.dialogs.open.length).toBe(1 - agreed)
})
