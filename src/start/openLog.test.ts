import { expect, test } from 'vitest'
import { simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { modalButton, prompt } from '../core/screen/prompt.ts'
import { usePhone } from '../platform/phone.ts'
import { refused } from '../platform/tried.ts'
import { openLog } from './openLog.ts'

test.each([
  { what: 'can not be opened', open: async () => refused('failed', 'disk I/O error') },
  {
    what: 'takes no tables',
    open: async () =>
      ({ ok: true, value: { transact: async () => refused('failed', 'disk full') } }) as const,
  },
])('a database that $what is tried again when the driver says so', async ({ open }) => {
  const phone = simulatedPhone()
  usePhone({ ...phone, databases: { open } })

  const opened = openLog()
  await expect.poll(() => prompt.shown?.modalTitle).toBe('Your log did not open')
  expect(phone.lifeCycle.reloads).toBe(0)

  modalButton(1)
  expect(await opened).toBe(false)
  expect(phone.lifeCycle.reloads).toBe(1)
})
