import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { modalButton, prompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { logoutWished } from '../../jobs/sync/wishes.ts'
import { appState } from '../../records/app/appState.ts'
import { duty } from '../../records/log/duty.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { roadside } from '../../records/log/roadside.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { logOut } from './logOut.ts'

async function ordered({ isInspected = false, isAsked = false } = {}) {
  const day = await simulatedDay()
  await day.driver.goes(ON_DUTY)
  const order = () => logoutWished.emit({ seconds: 60, kind: 1 })
  roadside.startedRecap = isInspected
  if (isAsked) raisePrompt({ title: 'Still driving?', buttons: ['Yes', 'No'] })
  order()
  const notes = async () => {
    const rows = await db.read<{ msg: string }>(
      "SELECT msg FROM eventlog WHERE msg LIKE '%logout%' ORDER BY rowid",
    )
    return rows.map(({ msg }) => msg.replace(/ \d\d:\d\d:\d\d$/, ''))
  }
  const setsOff = () => {
    setLastPosition({ at: Date.now(), speed: 20, speedAt: Date.now() })
  }
  return { ...day, order, notes, setsOff }
}

const OFF = 'Setting duty status to Off-Duty for automatic logout'

test('who says nothing for a minute goes off duty and out, however often the office asks', async () => {
  const { time, order, notes } = await ordered()
  expect(prompt.shown?.modalMsg2).toBe('Automatic Logout in 60 seconds.')
  await time.passes(30 * SECOND)
  order()
  expect(prompt.shown?.modalMsg2).toBe('Logging out in 30 seconds.')
  expect(prompt.waiting).toEqual([])
  await time.passes(29 * SECOND)
  expect(appState.logoutInProcess).toBe(false)
  await time.passes(2 * SECOND)
  expect([appState.logoutInProcess, duty.currentDuty, prompt.shown]).toEqual([true, OFF_DUTY, undefined])
  expect(await notes()).toEqual([OFF, 'Driver automatic logout attempt at'])
})

test.each([
  {
    press: 1,
    does: 'goes',
    notes: ['Automatic logout request accepted by the driver at', OFF],
    leaves: true,
  },
  { press: 2, does: 'stays', notes: ['Automatic logout request rejected by the driver at'], leaves: false },
])('a driver who answers $press $does', async (story) => {
  const { time, notes } = await ordered()
  await time.passes(10 * SECOND)
  modalButton(story.press)
  await time.passes(2 * SECOND)
  expect([await notes(), appState.logoutInProcess]).toEqual([story.notes, story.leaves])
  await time.passes(70 * SECOND)
  expect(duty.currentDuty).toBe(story.leaves ? OFF_DUTY : ON_DUTY)
})

test('no open question hides the countdown, and it comes back afterwards', async () => {
  await ordered({ isAsked: true })
  expect(prompt.shown?.modalTitle).toBe('AUTO LOGOUT')
  modalButton(2)
  expect(prompt.shown?.modalTitle).toBe('Still driving?')
})

test('the countdown halts while an officer reads the log', async () => {
  const { time } = await ordered()
  await time.passes(30 * SECOND)
  roadside.startedRecap = true
  await time.passes(20 * MINUTE)
  expect(appState.logoutInProcess).toBe(false)
  roadside.startedRecap = false
  await time.passes(SECOND)
  expect(prompt.shown?.modalMsg2).toBe('Logging out in 29 seconds.')
})

test('who signs out by himself is asked no longer', async () => {
  const { time, server, notes } = await ordered()
  server.goesAway()
  void logOut()
  await time.passes(2 * SECOND)
  expect([prompt.shown, await notes()]).toEqual([undefined, []])
})

test('nobody is signed out who has set off meanwhile', async () => {
  const { time, notes, setsOff } = await ordered()
  await time.passes(59 * SECOND)
  setsOff()
  await time.passes(2 * SECOND)
  expect(appState.logoutInProcess).toBe(false)
  expect(await notes()).toEqual(['Cannot automatically logout a driver while they are in motion at'])
})

test('while an officer reads his log nobody is logged out; the driver is asked once he has his phone back', async () => {
  const { time, notes } = await ordered({ isInspected: true })
  await time.passes(5 * MINUTE)
  expect([prompt.shown, appState.logoutInProcess, await notes()]).toEqual([undefined, false, []])
  roadside.startedRecap = false
  await time.settled()
  expect(prompt.shown?.modalMsg2).toBe('Automatic Logout in 60 seconds.')
})
