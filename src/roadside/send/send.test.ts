/*
 * Sends a driver's log in each way the panel offers, against a simulated phone, server and USB
 * drive. `atRoadside` opens the panel, and its `sends` makes the choices and starts the sending
 * without waiting for the end. Tests then step the clock and look at what arrived, what still
 * waits in the queue, which notes were written and what the driver sees. In the dialog that is
 * open meanwhile, button 1 closes it and lets the request go on, and button 2 cancels.
 */
import { md5 } from 'hash-wasm'
import { beforeAll, expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import type { SimulatedUsbDrive } from '../../../sim/phone/wifi.ts'
import { db } from '../../config/db.ts'
import { configText, storeSettings } from '../../config/settings.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { timeOfDay } from '../../core/time/dateTexts.ts'
import { wait } from '../../core/time/timers.ts'
import { AUDIT_NOTE } from '../../elog/events/eldEvents.ts'
import { refused } from '../../platform/tried.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { sendELDFile } from './sendELDFile.ts'
import {
  EMAIL,
  OFFICERS_BLUETOOTH,
  type SendType,
  sendElog,
  sendPanel,
  setSendDefaults,
  USB_DRIVE,
  WEB_SERVICES,
  WEB_SERVICES_RANGE,
} from './sendPanel.ts'
import { sentLog } from './uploadRequest.ts'

// Stepped time doesn't wait for it.
beforeAll(() => md5(''))

/**
 * Only the columns that the tests compare.
 */
type Sent = Record<'SENDTYPE' | 'ITEMDATE' | 'STARTDATE' | 'ENDDATE' | 'CC', number> &
  Record<'EMAIL' | 'BODY', string>

/** An officer stands beside the driver, who has opened the panel. */
async function atRoadside() {
  const opened = await simulatedDay()
  const { phone, server, time } = opened
  await time.passes(MINUTE)
  setSendDefaults(todayMidnight())
  sendElog()
  return {
    ...opened,
    // Case matters: this counts "Your Log is being…", but not the later "Your log has been sent."
    toasts: () => phone.dialogs.toasts.filter(({ message }) => message.startsWith('Your Log')).length,
    drive: phone.usbDrive as SimulatedUsbDrive,
    async sends(sendType: SendType, choices: Partial<typeof sendPanel> = {}) {
      Object.assign(sendPanel, { sendType, ...choices })
      const closed = vi.fn()
      // Not awaited: the sending depends on the stepped clock, which the test moves afterwards.
      // `closed` is returned so that a test can see whether the panel was closed.
      void sendELDFile(todayMidnight(), closed)
      await time.settled()
      return closed
    },
    sent: () => (server.holdings.received.sentLogs ?? []) as Sent[],
    // Counts the rows of all drivers, not just those of the one signed in.
    waiting: async () => (await db.read('SELECT 1 FROM sendqueue')).length,
    async audit() {
      const rows = await db.read<{ msg: string }>(
        "SELECT msg FROM eventlog WHERE eventtype = ? AND (msg LIKE 'Attempt%' OR msg LIKE 'Your Log%') ORDER BY rectime",
        [AUDIT_NOTE],
      )
      // Cuts a note off at its date, so that expectations don't depend on the clock.
      return rows.map(({ msg }) => msg.replace(/ \d\d\/.*/, ''))
    },
    alerts: () => phone.dialogs.open.map(({ title }) => title),
  }
}

/**
 * A function, like the next one: the date must be read inside a test, after the simulated day has
 * set the clock.
 */
const today = todayMidnight
const weekAgo = () => dayDelta(todayMidnight(), -7)

test.each([
  {
    by: 'web services',
    type: WEB_SERVICES,
    // The log covers the last seven days, though the test also chooses a first day 30 days back.
    // Only the sending over chosen days uses that one.
    arrives: () => ({ SENDTYPE: 2, STARTDATE: weekAgo(), ENDDATE: today() }),
    notes: 'Your Log is being sent. Comment = Scale 7,',
  },
  {
    by: 'web services over chosen days',
    type: WEB_SERVICES_RANGE,
    // Has no `notes`, so the test expects the last note to be the one about the attempt.
    arrives: () => ({ SENDTYPE: 3, STARTDATE: dayDelta(today(), -30), ENDDATE: today(), BODY: 'Scale 7' }),
  },
  {
    by: "the officer's Bluetooth",
    type: OFFICERS_BLUETOOTH,
    arrives: () => ({ SENDTYPE: 2, STARTDATE: weekAgo() }),
    notes: 'Your Log is being sent. Comment = Scale 7,',
  },
  {
    by: 'email',
    type: EMAIL,
    arrives: () => ({
      SENDTYPE: 1,
      EMAIL: 'scale7@state.example',
      ITEMDATE: today(),
      CC: 1,
      BODY: 'Scale 7',
    }),
    notes: 'Your Log is being emailed. Comment = Scale 7,',
  },
] satisfies { type: SendType; [more: string]: unknown }[])(
  'the carrier is sent the log by $by, and the dialog closes',
  async ({ type, arrives, notes }) => {
    const { sends, sent, driver, phone, time, audit, toasts } = await atRoadside()
    // Each way gets the same choices, including those that it has no use for.
    const closed = await sends(type, {
      comment: 'Scale 7',
      firstDay: dayDelta(today(), -30),
      emailAddress: 'scale7@state.example',
      cc: true,
    })
    expect(closed).toHaveBeenCalled()
    // This way first asks the driver, and goes on only after the answer.
    if (type === OFFICERS_BLUETOOTH) driver.answers('Ready')
    await time.passes(30 * SECOND)
    expect(phone.dialogs.toasts.at(-1)?.message).toBe('Your log has been sent.')
    // The lists must be equally long, so a log that arrives twice fails too.
    expect(sent()).toMatchObject([arrives()].map((row) => expect.objectContaining(row)))
    expect([prompt.shown, toasts()]).toEqual([undefined, 1])
    expect((await audit()).slice(-1)).toEqual([expect.stringContaining(notes ?? 'Attempt to send')])
  },
)

test.each([
  { plugged: true, files: 1, alerts: [], notes: 'Your Log is being sent via USB' },
  { plugged: false, files: 0, alerts: ['ELD TRANSFER'], notes: 'Attempt to send eld file Type = 4' },
])('on a USB drive that is plugged in: $plugged', async ({ plugged, files, alerts: told, notes }) => {
  const { sends, drive, time, audit, alerts, phone } = await atRoadside()
  drive.plugged = plugged
  await sends(USB_DRIVE)
  await time.passes(SECOND)
  expect([Object.keys(drive.files).length, alerts(), prompt.shown]).toEqual([files, told, undefined])
  expect((await audit()).at(-1)).toContain(notes)
  // Holds trivially when the drive is plugged in, as no dialog is open then.
  expect(
    phone.dialogs.open.every(({ message }) => message.endsWith('USB, Please try Using Web Services')),
  ).toBe(true)
})

test('a log that can not be made never looks sent', async () => {
  const { sends, sent, time, toasts, alerts } = await atRoadside()
  // Without the days' summaries the log can't be made.
  eldSummaryObj.days.splice(0)
  await sends(WEB_SERVICES)
  await time.passes(20 * SECOND)
  expect([alerts(), toasts(), sent(), prompt.shown]).toEqual([['SEND PROBLEM'], 0, [], undefined])
})

test('the dialog outlasts a slow phone, and what is cancelled meanwhile is never sent', async () => {
  const { sends, sent, time, waiting, toasts } = await atRoadside()
  // Kept before the spy replaces it, since the slow version still has to ask the real database.
  const { tryRead } = db
  const slow = vi.spyOn(db, 'tryRead').mockImplementation(async (...question) => {
    await wait(15 * SECOND)
    return tryRead(...question)
  })
  await sends(WEB_SERVICES)
  // Still within the first slow read of 15 seconds: the dialog must not have given up by now.
  await time.passes(12 * SECOND)
  expect(prompt.shown?.modalTitle).toBe('UPLOAD REQUESTED')
  modalButton(2)
  // Lets the slow reads come to their end after the cancelling, when a request could still slip
  // into the queue.
  await time.passes(2 * MINUTE)
  slow.mockRestore()
  // With quick reads again, a request that was left in the queue would go out now.
  await time.passes(MINUTE)
  expect([sent(), await waiting(), toasts(), prompt.shown]).toEqual([[], 0, 0, undefined])
})

test("cancelling takes back all of the driver's that waits for a network that is gone", async () => {
  const { sends, sent, server, time, waiting, phone } = await atRoadside()
  server.goesAway()
  // A request of another driver, who isn't signed in.
  await db.write('INSERT INTO sendqueue (type, timesent, peopleid) VALUES (1, 2, 50224)')
  await sends(WEB_SERVICES)
  await time.passes(MINUTE)
  // Only closes the dialog. The first request stays in the queue, and the second joins it.
  modalButton(1)
  await sends(WEB_SERVICES)
  await time.passes(MINUTE)
  // Two of this driver's and one of the other driver's.
  expect(await waiting()).toBe(3)
  modalButton(2)
  // Only with the server back does it show that the cancelled requests are really gone, and not
  // just held up.
  server.comesBack()
  await time.passes(MINUTE)
  // Another driver's waits on.
  expect([await waiting(), sent()]).toEqual([1, []])
  expect(phone.dialogs.toasts.map(({ message }) => message)).not.toContain('Your log has been sent.')
  // No time of sending was noted either.
  expect(sentLog.at).toBe(0)
})

test('who closes the dialog hears all the same that the log has gone', async () => {
  const { sends, sent, time, phone } = await atRoadside()
  await sends(WEB_SERVICES)
  modalButton(1)
  await time.passes(30 * SECOND)
  expect([sent().length, phone.dialogs.toasts.at(-1)?.message]).toEqual([1, 'Your log has been sent.'])
  // The time of sending is noted although the dialog was closed long before.
  expect(timeOfDay(sentLog.at)).toBe(timeOfDay(Date.now()))
})

test('a phone that can not take the request back says so', async () => {
  const { sends, server, time, alerts, waiting } = await atRoadside()
  server.goesAway()
  await sends(WEB_SERVICES)
  await time.passes(MINUTE)
  // Cancelling has to write to the database, and that is refused here.
  const full = vi.spyOn(db, 'write').mockResolvedValue(refused('failed', 'full'))
  modalButton(2)
  await time.passes(SECOND)
  full.mockRestore()
  // The request is still in the queue, so the driver must not believe that it was cancelled.
  expect([alerts(), await waiting()]).toEqual([['SEND PROBLEM'], 1])
})

test('without a network nothing is asked for, not even of a USB drive', async () => {
  const { phone, sends, time, alerts, drive } = await atRoadside()
  phone.network.switchTo('none')
  // A USB drive is chosen because it is the way that would seem to need no network.
  const closed = await sends(USB_DRIVE)
  await time.passes(SECOND)
  expect([alerts(), drive.files, prompt.shown]).toEqual([['SEND ELD FILE'], {}, undefined])
  expect(closed).toHaveBeenCalled()
})

test.each(['', 'two words@state.example'])(
  'the address "%s" is refused, and nothing noted',
  async (address) => {
    const { sends, alerts, audit, waiting } = await atRoadside()
    // Compared with the notes from before, as opening the panel may already have left some.
    const before = await audit()
    const closed = await sends(EMAIL, { emailAddress: address })
    expect(sendPanel.refusal).toMatch(/address is invalid/)
    expect([alerts(), prompt.shown, await waiting(), await audit()]).toEqual([[], undefined, 0, before])
    // The panel stays open, so that the driver can correct the address.
    expect(closed).not.toHaveBeenCalled()
  },
)

test('an address is kept though it is part of another one', async () => {
  const { sends, time } = await atRoadside()
  // The new address is the end of this one, so a plain search in the stored text would take it for
  // known.
  await storeSettings({ SEND_EMAIL_LIST: 'bob@state.example' })
  await sends(EMAIL, { emailAddress: 'ob@state.example' })
  await time.passes(SECOND)
  // The list is joined by semicolons, with the new address at its end.
  expect([configText('SEND_EMAIL_LIST'), configText('LAST_ELD_EMAIL')]).toEqual([
    'bob@state.example;ob@state.example',
    'ob@state.example',
  ])
})
