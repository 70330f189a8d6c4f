// A log that goes out once more, gets lost on its way or on the phone, in the words of `deeds.ts`.
import { DOWNLOAD_ELD_TO_DEVICE, SEND_ELD_LOG, SEND_NEW_ASSETS } from '../../src/core/commands.ts'
import { HOUR, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { dies, looksAtPhone } from './phones.ts'
import type { Person, World } from './world.ts'

const dayOf = (name: string) => dayDelta(todayMidnight(), name === 'yesterday' ? -1 : 0)

async function sendsAgain(world: World, person: Person, name: string, end?: string): Promise<void> {
  const app = person.app!
  await app.queueAgain(dayOf(name), dayOf(name))
  if (end) app.life.refusesWrites(Infinity, end.startsWith('is') ? '' : 'elog')
  void app.uploadELD('once more')
  await world.clock.passes(10 * SECOND)
  if (!end) return
  dies(world, person)
  await looksAtPhone(world, person)
}

export const RESENDING: Record<string, (world: World, person: Person, ...told: string[]) => unknown> = {
  'his phone sends (yesterday|today) again(?:, and (is too full for|dies before it has stored) the answer)?':
    sendsAgain,
  'no answer comes to his log': ({ carrier }) =>
    carrier.suffer({ kind: 'loses replies', command: SEND_ELD_LOG }),
  'the carrier takes no log': ({ carrier }) => carrier.suffer({ kind: 'down', command: SEND_ELD_LOG }),
  async 'the carrier takes his log and no trailer'({ carrier, clock }, person) {
    carrier.suffer({ kind: 'down', command: SEND_NEW_ASSETS, times: Infinity })
    person.app!.phone.network.switchTo('4g')
    void person.app!.uploadELD('before the trailer')
    await clock.passes(10 * SECOND)
    person.app!.phone.network.switchTo('none')
    carrier.suffer()
  },
  'the carrier gives no log': ({ carrier }) =>
    carrier.suffer({ kind: 'breaks', command: DOWNLOAD_ELD_TO_DEVICE, times: Infinity }),
  /** The carrier still has it. */
  'his phone forgets( most of)? yesterday': (_, { app, driver }, most) =>
    app!.db.write('DELETE FROM elog WHERE peopleid = ? AND logdate = ? AND starttime > ?', [
      driver.id,
      dayOf('yesterday'),
      dayOf('yesterday') + (most ? 8 * HOUR : -1),
    ]),
  /** It has the app's first version that keeps that. */
  'his phone has never kept what they agreed on': (_, { app }) => app!.db.write('DELETE FROM agreed'),
}
