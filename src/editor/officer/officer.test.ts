/*
 * Tests the way from the log page to the officer's view and back. atRoadside sets up a phone
 * without network and with the given unlock code. Its taps starts an action and lets the simulated
 * time settle, and its ends presses "Done" and fills in the code if a prompt appears. The tests
 * then compare the page on top, the open alerts and the setting that marks the phone as locked.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { getAppNumericVer } from '../../config/facts/version.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { build, buildOf } from '../../core/build.ts'
import { topPage } from '../../core/screen/pages/pageStack.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { appUpdate } from '../../records/app/appUpdate.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { sendElog } from '../../roadside/send/sendPanel.ts'
import { askExitRecap } from '../../roadside/view/exitRecap.ts'
import { openRecapPage } from '../../roadside/view/recapPage.ts'
import { goToElogEditPage } from '../logPage.ts'
import { closePanel, openPanel } from '../panels.ts'
import { goToRecap, saveInspectUnlockCode, skipInspectUnlockCode } from './goToRecap.ts'

/** The driver is on his log page, and his phone has no network. */
async function atRoadside(code: string) {
  const opened = await simulatedDay()
  const { phone, time } = opened
  // goToRecap asks the server for a new code. Without a network the one stored below stays in
  // force.
  phone.network.switchTo('none')
  await storeSettings({ DOT_INSPECT_UNLOCK_CODE: code })
  await goToElogEditPage()
  const isLocked = () => configNumber('CURRENTLY_IN_INSPECT_MODE') !== 0
  return {
    ...opened,
    isLocked,
    async taps(act: () => Promise<unknown>) {
      // Not awaited: an action that shows a message goes on only after the answer, and a test may
      // want to look at the message first.
      void act()
      await time.settled()
    },
    alerts: () => phone.dialogs.open.map(({ title }) => title),
    /** "Done", and the code where one is asked for. */
    async ends(typed: string) {
      void askExitRecap()
      modalButton(1)
      await time.settled()
      // An inspection without a lock ends at "Done", so there is no field to fill in.
      if (!prompt.shown) return
      prompt.shown.fields[0].inputFld = typed
      modalButton(1)
      await time.settled()
    },
  }
}

// Case and outer spaces don't count: "AB12 " opens "ab12". Digits are compared as text, so "123"
// doesn't open "0123".
test.each([
  { code: 'ab12', typed: 'wrong', ends: false, alert: 'BAD CODE' },
  { code: 'ab12', typed: '', ends: false, alert: 'BAD CODE' },
  { code: 'ab12', typed: 'AB12 ', ends: true },
  { code: '0000', typed: '0000', ends: false, alert: 'BAD CODE' },
  { code: '0000', typed: '7264', ends: true },
  { code: '0123', typed: '123', ends: false, alert: 'BAD CODE' },
])('a view locked with "$code" meets "$typed"', async ({ code, typed, ends, alert }) => {
  const { alerts, ends: end, isLocked, taps } = await atRoadside(code)
  await taps(goToRecap)
  await taps(saveInspectUnlockCode)
  expect([topPage(), isLocked()]).toEqual(['elogrecap', true])
  await end(typed)
  // A refused code leaves the officer's view on top, with a single alert over it.
  expect(topPage()).toBe(ends ? 'elogedit' : 'elogrecap')
  expect(alerts()).toEqual(alert ? [alert] : [])
})

test('without a lock, or without any code, the phone comes back at once', async () => {
  const { alerts, ends, isLocked, taps } = await atRoadside('4471')
  await taps(goToRecap)
  await taps(skipInspectUnlockCode)
  // Skipping opens the same view but never calls lockPhone, so the setting stays 0.
  expect([topPage(), isLocked()]).toEqual(['elogrecap', false])
  await ends('')
  expect(topPage()).toBe('elogedit')

  await storeSettings({ DOT_INSPECT_UNLOCK_CODE: '' })
  await taps(goToRecap)
  // With no code there is nothing to choose, so goToRecap opens the view without showing the
  // panel.
  expect([topPage(), openPanel.panel]).toEqual(['elogrecap', undefined])
  await ends('')
  expect([topPage(), alerts()]).toEqual(['elogedit', []])
})

test('a code that the carrier has taken away keeps nobody locked in', async () => {
  const { alerts, ends, taps } = await atRoadside('4471')
  await taps(goToRecap)
  await taps(saveInspectUnlockCode)
  // The code goes away after the phone was locked with it. The driver must still get out, and one
  // alert tells him why no code was asked for.
  await storeSettings({ DOT_INSPECT_UNLOCK_CODE: '' })
  await ends('')
  expect([topPage(), alerts()]).toEqual(['elogedit', ['NO SECURITY CODE']])
})

test.each(['4471', '9028'])(
  'the code may change while the officer reads: %s opens the view',
  async (typed) => {
    const { ends, taps } = await atRoadside('4471')
    await taps(goToRecap)
    await taps(saveInspectUnlockCode)
    // The carrier answers a driver who was faster.
    await storeSettings({ DOT_INSPECT_UNLOCK_CODE: '9028' })
    // Both codes must work: 4471, with which the phone was locked, and 9028, which has replaced it
    // in the settings.
    await ends(typed)
    expect(topPage()).toBe('elogedit')
  },
)

test('an inspection that never began leaves no lock behind', async () => {
  // Three characters are one short of what saveInspectUnlockCode accepts, so it returns before
  // lockPhone.
  const { alerts, isLocked, phone, taps } = await atRoadside('471')
  await taps(goToRecap)
  await taps(saveInspectUnlockCode)
  expect([alerts(), isLocked()]).toEqual([['BAD CODE'], false])
  // The answer sends the driver back through goToRecap, which opens the panel again. Closing it
  // there must leave the phone unlocked.
  phone.dialogs.answer('Ok')
  await taps(closePanel)
  expect(isLocked()).toBe(false)
})

test('the officer reads what the phone has, with some of the carrier’s summaries or with none', async () => {
  const { ends, taps } = await atRoadside('4471')
  // The larger number comes first because each round cuts the list that the last one left. With 0
  // there is no newest day, and goToRecap skips its midnight check.
  for (const known of [5, 0]) {
    eldSummaryObj.days = eldSummaryObj.days.slice(0, known)
    await taps(goToRecap)
    await taps(saveInspectUnlockCode)
    expect(topPage()).toBe('elogrecap')
    await ends('4471')
    expect(topPage()).toBe('elogedit')
  }
})

test('an update that waits keeps nobody from the officer’s view, nor in it', async () => {
  const { alerts, ends, phone, taps, time } = await atRoadside('4471')
  phone.network.switchTo('wifi')
  // The flags are written into the shared object, so modules that have already imported build see
  // them.
  Object.assign(build, buildOf({ liteVer: 1, vexaeld: 0 }))
  // One above the running version makes an update wait.
  appUpdate.updateAppVer = getAppNumericVer() + 1
  await taps(goToRecap)
  await taps(saveInspectUnlockCode)
  expect(topPage()).toBe('elogrecap')
  const view = openRecapPage()
  view.setPrevLogDate()
  await time.settled()
  // The officer can still turn back a day and send the log while the update waits.
  expect([view.page.day, sendElog()]).toEqual([dayDelta(todayMidnight(), -1), true])
  view.close()
  await ends('4471')
  expect([topPage(), alerts()]).toEqual(['elogedit', []])
})
