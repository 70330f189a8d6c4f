// A server answers with garbage while a driver signs in. Once it answers properly again, he works as if nothing had
// happened.
import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { unpack } from '../../carrier/envelope.ts'
import { randomFrom } from '../../random.ts'
import { type App, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'
import { seeds } from '../../weeks/beginning.ts'
import { spoiledAnswer } from './spoil.ts'

/**
 * The third entry of the list; the first two are skipped.
 */
const [, , CENTRAL] = timezoneList

/** The driver gives the first answer to whatever the app asks him. */
async function goesOn({ topPage, choosesZone, phone, prompt, modalButton }: App): Promise<void> {
  // Each question is checked by itself, since an answer may bring up the next page at once. If
  // nothing is asked, nothing happens.
  if (topPage() === 'hometimezone') choosesZone(CENTRAL)
  if (topPage() === 'useragreement')
    void (await import('../../../src/login/agreement/userAgreement.ts')).agreeToTerms()
  if (prompt.shown) modalButton(1)
  // `toReversed` makes a copy, so the loop isn't disturbed when an answer takes a dialog off the
  // list. The one opened last is answered first.
  for (const { choices } of phone.dialogs.open.toReversed()) phone.dialogs.answer(choices[0])
}

// Three logins get spoiled answers, a fourth gets honest ones, all on the same handset. Whatever
// the first three left in storage is there when the last begins.
test.each(seeds('1-3'))(
  'after logins that were answered so, the driver has his whole log (%i)',
  async (seed) => {
    setHomeTimeZone(-6, false)
    const time = steppedTime('2026-06-10T08:00')
    const [carrier, handset, random] = [openCarrier(), newHandset(), randomFrom(seed)]
    const dale = carrier.driver('Dale')
    // Read anew from the carrier at each call. Today's rows are left out, because the new duty at
    // the end changes them.
    const heldLog = () =>
      carrier.holdings.logs[dale.id]
        .filter(({ STARTTIME }) => STARTTIME < todayMidnight())
        .map(({ DUTYSTATUS, STARTTIME, ENDTIME }) => [DUTYSTATUS, STARTTIME, ENDTIME])
    const before = heldLog()

    async function signsIn({ isSane = false } = {}) {
      const app = await startApp(handset, carrier)
      const { server } = app.phone.http
      if (!isSane)
        app.phone.http.server = async (url, body) => {
          return spoiledAnswer(await server(url, body), unpack(body).compressed, random)
        }
      await time.passes(10 * SECOND)
      // Both outcomes are written into this object. So a login that fails becomes a text to check,
      // and no rejection that ends the test.
      const login = { end: '' }
      app.signIn(dale).then(
        () => Object.assign(login, { end: 'signed in' }),
        (fault) => Object.assign(login, { end: String(fault) }),
      )
      // For 300 seconds at most, the driver answers once a second whatever is asked. If the login
      // hangs, `end` stays empty, and neither of the checks below accepts that.
      for (let left = 5 * 60; left > 0 && !login.end; left--) {
        await goesOn(app)
        await time.passes(SECOND)
      }
      await time.passes(2 * MINUTE)
      return { app, end: login.end }
    }

    for (let left = 3; left > 0; left--) {
      const { app, end } = await signsIn()
      // A spoiled login may succeed or fail, but a failure must be the one that the login itself
      // reports, and not some stray exception.
      expect(end).toMatch(/^signed in$|The login ended with: /)
      // Without the stored user the next start has to go through the login again. The rest of the
      // storage stays.
      await app.storeSettings({ USERID: '', USER_KEY: '' })
      app.life.ends()
    }
    const { app, end } = await signsIn({ isSane: true })
    expect(end).toBe('signed in')
    void app.setCurrentDuty(ON_DUTY)
    await time.passes(5 * MINUTE)
    // The carrier's past rows must be untouched: no login may have sent back a log that was
    // damaged on the phone.
    expect(heldLog()).toEqual(before)
    expect(carrier.holdings.logs[dale.id].at(-1)).toMatchObject({ DUTYSTATUS: ON_DUTY })
    const held = await app.db.read<{ count: number }>(
      'SELECT count(*) AS count FROM elog WHERE peopleid = ? AND starttime < ? AND status < 4',
      [dale.id, todayMidnight()],
    )
    // The check above looks at the carrier only. This one makes sure that the phone has the past
    // days too.
    expect(held[0].count).toBeGreaterThan(50)
  },
)
