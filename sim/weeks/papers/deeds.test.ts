import { expect, test } from 'vitest'
import { openCarrier } from '../../carrier/carrier.ts'
import { randomFrom } from '../../random.ts'
import { newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'
import { DEEDS } from './deeds.ts'
import type { Entry } from './entries.ts'

test('a driver leaves an app alone that was killed, whatever he was about to enter', async () => {
  const { passes } = steppedTime('2026-06-10T07:00')
  const { life } = await startApp(newHandset(), openCarrier())
  life.ends()

  const entries: Entry[] = []
  const clerk = { random: randomFrom(1), entries, passes, isAppDead: life.isDead, notes: () => undefined }
  for (const deed of DEEDS) await deed(clerk)
  expect(new Set(entries.map(({ outcome }) => outcome))).toEqual(new Set(['unknown']))
})
