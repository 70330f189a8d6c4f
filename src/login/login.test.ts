/*
 * Checks the two steps before a sign-in: `formProblem` judges the form alone, and `askToLogin`
 * puts it to the simulated carrier. An answer other than 'accepted' must leave the phone's
 * settings unchanged. Carrier and phone are made anew for each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { driverPhone } from '../../sim/carrier/driverPhone.ts'
import type { SimulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { db } from '../config/db.ts'
import { build, buildOf } from '../core/build.ts'
import { setConnection } from '../core/screen/connection.ts'
import { askToLogin, formProblem } from './login.ts'

let carrier = openCarrier()
let phone: SimulatedPhone

beforeEach(async () => {
  carrier = openCarrier()
  phone = await driverPhone(carrier)
})

const DALE = { email: 'dale.hutchins@springriver.example', password: 'bluejay7', retyped: '', isNew: false }

// `retyped` counts only for a new account: the first form leaves it empty and has no problem. A
// password of blanks counts as none.
test.each([
  { form: DALE, problem: undefined },
  { form: { ...DALE, email: '' }, problem: 'no email' },
  { form: { ...DALE, email: 'dale hutchins' }, problem: 'bad email' },
  { form: { ...DALE, password: '  ' }, problem: 'no password' },
  { form: { ...DALE, isNew: true, retyped: 'bluejay' }, problem: 'not retyped' },
  { form: { ...DALE, isNew: true, retyped: 'bluejay7' }, problem: undefined },
])('a form has the problem $problem', ({ form, problem }) => {
  expect(formProblem(form)).toBe(problem)
})

// The same version is answered with 'outdated' in the table below; the connection makes the
// difference.
test('an app that is out of date signs in over the engine device, where it could not be renewed', async () => {
  Object.assign(build, buildOf(), { appVersion: '5.9.0.0' })
  setConnection({ iOSixWifiConnection: true })
  expect(await askToLogin(DALE)).toMatchObject({ result: 'accepted' })
})

test.each([
  {
    what: 'a wrong password',
    form: { ...DALE, password: 'redwing7' },
    answer: { result: 'refused', message: 'Your email address or password is wrong.' },
  },
  {
    what: 'an account that another phone still uses',
    // The carrier's record names another phone as signed in, so the answer carries the account's
    // id instead of an acceptance.
    prepare: () => {
      const dale = carrier.driver('Dale').id
      carrier.holdings.devices[dale] = { details: '{"uuid":"another phone"}', isSignedIn: true }
    },
    answer: { result: 'on another device', peopleID: 50211 },
  },
  {
    what: 'an app that is out of date',
    prepare: () => Object.assign(build, buildOf(), { appVersion: '5.9.0.0' }),
    answer: { result: 'outdated' },
  },
  {
    what: 'a server that is away',
    prepare: () => carrier.suffer({ kind: 'down' }),
    answer: { result: 'no answer' },
  },
])('$what leaves the phone as it was', async ({ form = DALE, prepare, answer }) => {
  // Runs before the settings are first read, so that its own effects don't count as changes.
  prepare?.()
  // The two settings left out may change even in an attempt that fails.
  const settings = () =>
    db.read("SELECT * FROM settings WHERE cfgid NOT IN ('USER_EMAIL', 'LOGIN_UNFINISHED') ORDER BY cfgid")
  const before = await settings()
  expect(await askToLogin(form)).toEqual(answer)
  expect(await settings()).toEqual(before)
  expect(await phone.secrets.get('USER_KEY')).toBe('')
})
