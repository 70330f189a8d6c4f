// Ten messages came on the road, and he reads their list at a halt.
import { expect, test } from 'vitest'
import { openMessages } from '../../src/comms/messages/messagesPage.ts'
import { unopenedMessages } from '../../src/comms/messages/unopened.ts'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { write } from '../carrier/dispatch.ts'
import { simulatedDay } from '../day.ts'

test('who has seen all messages isn’t told of them again when he looks once more', async () => {
  const { time, server } = await simulatedDay()
  for (let dock = 1; dock <= 10; dock++) write(server.holdings, server.driver('Dale'), `Dock ${dock}`)
  await time.passes(2 * MINUTE)
  const page = openMessages()
  await time.passes(5 * SECOND)
  await page.getMoreMessages()
  await page.getMoreMessages()
  expect(unopenedMessages()).toBe(0)
  openMessages()
  await time.passes(2 * MINUTE)
  expect(unopenedMessages()).toBe(0)
})
