import { expect, test, vi } from 'vitest'
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { seeds } from '../weeks/beginning.ts'
import { arrives, changesNetwork, isKilled } from './trucker.ts'
import {
  driverAddsStop,
  driverSays,
  faultsOf,
  grow,
  listen,
  officeAddsStop,
  officeSays,
  type Words,
} from './twoVoices.ts'
import { openYard, type Trucker, type Yard } from './yard.ts'

type Happening = (yard: Yard, trucker: Trucker, words: Words) => unknown

const FIELDS = ['truck', 'trailer', 'coDriver', 'document'] as const

const HAPPENINGS: Happening[] = [
  ...FIELDS.map(driverSays),
  driverSays('document'),
  driverSays('document'),
  ...FIELDS.map(officeSays),
  officeSays('truck'),
  officeAddsStop,
  driverAddsStop,
  (yard, trucker) => changesNetwork(yard, trucker),
  (yard, trucker) => changesNetwork(yard, trucker),
  isKilledWithRoom,
  isFull,
  isFull,
  ({ random, time }) => time.sleeps((1 + random.below(10)) * HOUR),
  ({ carrier, random }) => carrier.suffer({ kind: 'loses replies', times: 1 + random.below(3) }),
  ({ carrier, random }) => carrier.suffer({ kind: 'slow', ms: 3 * SECOND, times: 1 + random.below(8) }),
]

/** The phone is full for a while, and stores no news of either side. */
function isFull({ random, story }: Yard, { app }: Trucker): void {
  const writes = 1 + random.below(12)
  story.push(`his phone is full for ${writes} writes`)
  app.life.refusesWrites(writes)
}

/** The phone gets room again before the app is killed: what a full phone has in memory only would be lost. */
async function isKilledWithRoom(yard: Yard, trucker: Trucker): Promise<void> {
  trucker.app.life.refusesWrites(0)
  await yard.time.passes(15 * SECOND)
  await isKilled(yard, trucker)
}

const PAUSES = [0, SECOND, 5 * SECOND, 30 * SECOND, 2 * MINUTE, 10 * MINUTE]

test.each(seeds('1-3'))(
  'whatever the driver and his office say, the last word of whoever knew the one before stands (%i)',
  async (seed) => {
    vi.spyOn(console, 'debug').mockReturnValue()
    const yard = openYard(seed)
    const { carrier, random, story, time } = yard
    // Without engine devices, only driver and office say which truck it is.
    carrier.holdings.settings = {}
    grow(yard)
    const dale = await arrives(yard, 'Dale')
    const words = listen(yard, dale)
    for (let left = 30; left > 0; left--) {
      await random.oneOf(HAPPENINGS)(yard, dale, words)
      await time.passes(random.oneOf(PAUSES))
    }
    carrier.suffer()
    changesNetwork(yard, dale, false)
    await time.passes(HOUR / 2)
    const faults = faultsOf(yard, dale, words)
    if (faults.length > 0) expect.fail(['', ...story, '', ...faults].join('\n'))
  },
)
