import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { isSignedIn } from '../../config/signIn.ts'
import { holdsInMemory } from '../../core/heldInMemory.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../core/text/units.ts'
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

  // The next run tells him why.
  const page: LoginState = { remembersZone: false }
  openLogin({ email: '', password: '', retyped: '', isNew: false }, page)
  expect(page.isKeyRevoked).toBe(true)
})
