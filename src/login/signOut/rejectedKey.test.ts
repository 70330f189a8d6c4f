import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { linkedDay } from '../../../sim/linkedDay.ts'
import { isSignedIn } from '../../config/signIn.ts'
import { holdsInMemory } from '../../core/heldInMemory.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { isKeyDoubted } from '../../jobs/sync/rejectedKeys.ts'
import { mobileSettings } from '../../records/carrier/mobileSettings.ts'
import { type LoginState, openLogin } from '../form/loginPage.ts'

test('whose key is revoked goes on while the phone can’t store his work, and signs in again once it can', async () => {
  const { phone, server, time } = await simulatedDay()
  mobileSettings.ResetDataOnBadUserKey = 1
  server.driver('Dale').key = 'of his other phone'
  let isFull = true
  holdsInMemory(async () => !isFull)

  const isToldAndAgrees = async () => {
    await time.passes(15 * MINUTE)
    expect(prompt.shown?.modalTitle).toBe('!!! DEVICE CHANGED !!!')
    modalButton(1)
    await time.passes(MINUTE)
  }
  await isToldAndAgrees()
  expect([isSignedIn(), phone.lifeCycle.reloads]).toEqual([true, 0])
  isFull = false
  await isToldAndAgrees()
  expect([isSignedIn(), phone.lifeCycle.reloads]).toEqual([false, 1])

  // The login page tells the driver why.
  const page: LoginState = { remembersZone: false }
  openLogin({ email: '', password: '', retyped: '', isNew: false }, page)
  expect(page.isKeyRevoked).toBe(true)
})

test.each(['the phone wakes', 'the network comes back'])(
  'who comes back to a phone that he has left reads at once that its hours are old, and soon why he must sign in again: %s',
  async (what) => {
    const { phone, server, time } = await simulatedDay()
    mobileSettings.ResetDataOnBadUserKey = 1
    const dale = server.driver('Dale')
    const { key } = dale
    await time.passes(5 * MINUTE)
    dale.key = 'of his other phone'
    if (what === 'the phone wakes') {
      phone.lifeCycle.pause()
      time.sleeps(HOUR)
      phone.lifeCycle.resume()
    } else {
      phone.network.switchTo('none')
      await time.passes(5 * MINUTE)
      phone.network.switchTo('4g')
    }
    await time.passes(5 * SECOND)
    expect([isKeyDoubted(), prompt.shown]).toEqual([true, undefined])
    await time.passes(2 * MINUTE)
    expect(prompt.shown?.modalTitle).toBe('!!! DEVICE CHANGED !!!')

    // The server takes the key again. The driver answers the question before the next job list has come.
    dale.key = key
    modalButton(1)
    await time.passes(MINUTE)
    expect([isSignedIn(), phone.lifeCycle.reloads, isKeyDoubted()]).toEqual([true, 0, false])
  },
)

test('who sets off before a slow line has answered stays signed in, and is asked again when the truck stands', async () => {
  const { phone, server, time, truck } = await linkedDay()
  mobileSettings.ResetDataOnBadUserKey = 1
  server.driver('Dale').key = 'of his other phone'
  truck.startEngine()
  await time.passes(5 * MINUTE)
  server.suffer({ kind: 'slow', ms: 10 * SECOND })
  modalButton(1)
  await time.passes(SECOND)
  truck.drive()
  await time.passes(MINUTE)
  expect([isSignedIn(), phone.lifeCycle.reloads]).toEqual([true, 0])
  truck.brake()
  await time.passes(5 * MINUTE)
  expect(prompt.shown?.modalTitle).toBe('!!! DEVICE CHANGED !!!')
})
