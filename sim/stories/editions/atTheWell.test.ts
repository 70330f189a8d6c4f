// The phone ends the app while its driver waits at an oil well, or rests on duty.
import { expect, onTestFinished, test, vi } from 'vitest'
import { build, buildOf } from '../../../src/core/build.ts'
import { DEFAULTS } from '../../../src/core/buildSettings.ts'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { isDutyRow } from '../../../src/elog/rows/dayRows.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { AS_BREAK, AS_WAITING, type CountsAs } from '../../../src/records/log/duty.ts'
import { type Duty, OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { type App, type Handset, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'

/**
 * One way for the app to die, and what the log must tell afterwards.
 */
type Story = {
  does: string
  taps: [Duty, { countsAs?: CountsAs }][]
  clock?: string
  /** How long the app lives after each tap. */
  lives?: number
  /** The app dies with this transaction after the last tap. */
  diesAfter?: number
  changesPhones?: true
  /**
   * The notes from the first tap on, with equal neighbours merged. An empty one stands for a row
   * that has neither of the two texts.
   */
  notes: string[]
}

const WAITS: Story['taps'][0] = [OFF_DUTY, { countsAs: AS_WAITING }]
const RESTS: Story['taps'][0] = [ON_DUTY, { countsAs: AS_BREAK }]

const STORIES: Story[] = [
  { does: 'has just begun to wait', taps: [WAITS], lives: SECOND, notes: ['Waiting Time'] },
  { does: 'has just begun to rest on duty', taps: [RESTS], lives: SECOND, notes: ['Fuel Hauler'] },
  { does: 'has told the settings only that he waits', taps: [WAITS], diesAfter: 1, notes: ['Waiting Time'] },
  { does: 'has told them only that he rests', taps: [RESTS], diesAfter: 1, notes: ['Fuel Hauler'] },
  { does: 'waits over midnight', taps: [WAITS], clock: '23:50', notes: ['Waiting Time'] },
  { does: 'has said twice that he waits', taps: [WAITS, WAITS], notes: ['Waiting Time'] },
  { does: 'has ended his wait', taps: [WAITS, [OFF_DUTY, {}]], notes: ['Waiting Time', ''] },
  { does: 'takes another phone', taps: [WAITS], changesPhones: true, notes: ['Waiting Time'] },
]

test.each(STORIES)('who $does goes on with that after a restart', async (story) => {
  const { taps, clock = '06:41', lives = 5 * MINUTE, diesAfter, changesPhones, notes } = story
  const edition = { ogm: 1 as const }
  vi.stubGlobal('BUILD_SETTINGS', { ...DEFAULTS, edition: { ...DEFAULTS.edition, ...edition } })
  Object.assign(build, buildOf(edition))
  onTestFinished(() => {
    vi.unstubAllGlobals()
    Object.assign(build, buildOf())
  })
  setHomeTimeZone(-6, false)
  const time = steppedTime(`2026-06-10T${clock}`)
  // The clock goes back by 40 minutes, which leaves room to start, sign in and go on duty before
  // the first tap. For a tap at 23:50, the phone starts at 23:10.
  time.sleeps(-40 * MINUTE)
  const carrier = openCarrier()
  const begins = async (handset: Handset) => {
    const app = await startApp(handset, carrier)
    app.phone.network.switchTo('4g')
    await time.passes(MINUTE)
    return app
  }
  const signsIn = async (app: App) => {
    void app.signIn(carrier.driver('Dale'))
    await time.passes(5 * SECOND)
    app.choosesZone(timezoneList[2])
    await time.passes(2 * MINUTE)
  }
  const handset = newHandset()
  let app = await begins(handset)
  await signsIn(app)
  await app.setCurrentDuty(ON_DUTY)
  await time.reaches(`2026-06-10T${clock}`)
  const began = Date.now()
  // Set after the sign-in and before the taps, so that the transactions of the sign-in don't
  // count.
  if (diesAfter) app.life.endsAfter(diesAfter, 'stored')
  for (const tap of taps) {
    // Not awaited, because the app may die before the change is done.
    void app.setCurrentDuty(...tap)
    await time.passes(lives)
  }
  app.life.ends()
  time.sleeps(20 * MINUTE)
  // A second handset has no driver yet, so he must sign in there before his duty can go on.
  app = await begins(changesPhones ? newHandset('second') : handset)
  if (changesPhones) await signsIn(app)
  await time.passes(5 * MINUTE)
  // The reading runs from the day of the tap to the present one. The tap at 23:50 needs both: the
  // app dies at 23:55 and starts again at 00:15.
  const rows = await app.readDay(dayDelta(began, 0), { lastDay: todayMidnight() })
  // The minute of the tap may still be told as before.
  const since = rows.filter((row) => isDutyRow(row) && row.endtime > began + MINUTE)
  const told = since.map(({ reason }) => reason.match(/Waiting Time|Fuel Hauler/)?.[0] ?? '')
  // A note counts where it differs from the one before it. Two taps for the same wait, or a wait
  // cut in two by midnight, thus give one 'Waiting Time'. The first has no neighbour and is kept.
  expect(told.filter((note, place) => note !== told[place - 1])).toEqual(notes)
  expect(app.duty).toMatchObject({ currentDuty: taps.at(-1)![0] })
})
