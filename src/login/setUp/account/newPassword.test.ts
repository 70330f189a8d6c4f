/*
 * Enters a new password in the Quick Setup, ends the app a minute later and starts it twice more
 * on the same handset. Only the stored mark outlives a run, not the password, so the prompt at the
 * next start shows whether the carrier had confirmed it in time.
 */
import { expect, test } from 'vitest'
import { openCarrier } from '../../../../sim/carrier/carrier.ts'
import { newHandset, startApp } from '../../../../sim/restart/startApp.ts'
import { steppedTime } from '../../../../sim/time.ts'
import { MINUTE, SECOND } from '../../../core/text/units.ts'
import { timezoneList } from '../../../records/app/timezoneList.ts'

const [, , CENTRAL] = timezoneList

/** Of the run that was started last. */
const setUp = async () => ({
  ...(await import('../../../records/carrier/lte.ts')),
  ...(await import('../openQuickSetup.ts')),
  ...(await import('../endQuickSetup.ts')),
})

test.each([
  { network: 'down', asked: ['NEW PASSWORD', undefined] },
  { network: undefined, asked: [undefined, undefined] },
] as const)('a password entered while the network is $network; the next starts say $asked', async (story) => {
  const time = steppedTime('2026-06-10T08:00')
  const [carrier, handset] = [openCarrier(), newHandset()]
  const starts = async () => {
    const app = await startApp(handset, carrier)
    await time.passes(20 * SECOND)
    return app
  }
  const app = await starts()
  void app.signIn(carrier.driver('Dale'))
  await time.passes(SECOND)
  app.choosesZone(CENTRAL)
  await time.passes(2 * MINUTE)

  // Cut off only after the sign-in, which needs the carrier. The password then stays unconfirmed
  // and the mark stays set.
  if (story.network) carrier.suffer({ kind: story.network })
  const { lte, openQuickSetup, endQuickSetup } = await setUp()
  openQuickSetup(false)
  lte.password = 'magpie31'
  endQuickSetup()
  await time.passes(MINUTE)
  app.life.ends()
  // The network is back for the next starts, yet the prompt is still due: the password itself was
  // lost with the memory of the ended run.
  carrier.suffer()

  const titles = []
  for (let start = 1; start <= 2; start++) {
    const { prompt, modalButton, life } = await starts()
    titles.push(prompt.shown?.modalTitle)
    // Pressing the button clears the mark, which is why the second start asks nothing. It has to
    // happen before the run ends.
    modalButton(1)
    await time.passes(SECOND)
    life.ends()
  }
  expect(titles).toEqual(story.asked)
})
