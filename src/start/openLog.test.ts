import { expect, test, vi } from 'vitest'
import { simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { db } from '../config/db.ts'
import { storeSettings } from '../config/settings.ts'
import { getCurrentJobID } from '../config/signIn.ts'
import { resetRecords } from '../core/record.ts'
import { modalButton, prompt } from '../core/screen/prompts/prompt.ts'
import { usePhone } from '../platform/phone.ts'
import { done, refused } from '../platform/tried.ts'
import { openLog } from './openLog.ts'

const CORRUPT = 'SQLITE_CORRUPT: database disk image is malformed'
const answers = (detail: string) => async () => done({ transact: async () => refused('failed', detail) })

test.each([
  { what: 'is damaged', open: async () => refused('failed', CORRUPT), isOffered: true },
  { what: 'has damaged tables', open: answers(CORRUPT), isOffered: true },
  { what: 'meets a full phone', open: answers('disk full'), isOffered: false },
  { what: 'has no worker', open: async () => refused('failed', 'blocked'), isOffered: false },
])('a database that $what is tried again; a new one is offered: $isOffered', async ({ open, isOffered }) => {
  const phone = simulatedPhone()
  const setAside = vi.fn()
  usePhone({ ...phone, databases: { ...phone.databases, open, setAside } })

  const opened = openLog()
  await expect.poll(() => prompt.shown?.buttons).toEqual(['Try again'])
  const before = prompt.count
  modalButton(1)
  await expect.poll(() => prompt.count).toBeGreaterThan(before)
  expect(prompt.shown?.buttons).toEqual(['Try again', ...(isOffered ? ['Begin a new log'] : [])])
  // A driver who can't begin a new log must read what helps.
  expect(prompt.shown?.modalMsg).toContain(isOffered ? 'begin a new log' : 'may be full')
  expect([setAside.mock.calls, phone.lifeCycle.reloads]).toEqual([[], 0])

  modalButton(isOffered ? 2 : 1)
  expect(await opened).toBe(false)
  expect([setAside.mock.calls, phone.lifeCycle.reloads]).toEqual([isOffered ? [['kavrindb']] : [], 1])
})

test('a log that a second window holds is never set aside', async () => {
  const phone = simulatedPhone()
  usePhone({ ...phone, databases: { ...phone.databases, open: async () => refused('in use') } })
  const opened = openLog()
  for (const _ of ['first', 'second']) {
    await expect.poll(() => prompt.shown?.buttons).toEqual(['Try again'])
    modalButton(1)
  }
  expect(await opened).toBe(false)
})

test.each([
  { job: 'an ended job', clockout: Date.now(), goesOn: 0 },
  { job: 'a job whose clock runs', clockout: null, goesOn: 7 },
])('the app goes on with $job: $goesOn', async ({ clockout, goesOn }) => {
  usePhone(simulatedPhone())
  await openLog()
  await storeSettings({ JOB_ID: 7 })
  await db.write('INSERT INTO clocklog (clockin, clockout) VALUES (1, ?)', [clockout])
  resetRecords()
  await openLog()
  expect(getCurrentJobID()).toBe(goesOn)
})
