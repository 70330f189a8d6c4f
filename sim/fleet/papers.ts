// Inspections and fuel stops: at the workshop and in the log, once in both.
import { SECOND } from '../../src/core/text/units.ts'
import { FUEL, INSPECTIONS } from '../../src/records/log/elogRow.ts'
import { faultsOfEntries } from '../weeks/papers/atCarrier.ts'
import { fuel, inspect } from '../weeks/papers/deeds.ts'
import type { Clerk, Entry } from '../weeks/papers/entries.ts'
import { note } from '../weeks/week.ts'
import type { Fault, Fleet, Trucker } from './fleet.ts'

const DEEDS = {
  fuel,
  /** Each of its own trailer: a second one of the same in one duty would replace the first. */
  inspection: (clerk: Clerk) => inspect(clerk, `Trailer 900${trailerOf(100 + clerk.entries.length)}`),
}
const trailerOf = (number: number) => `${number}`.slice(1)

export async function fillsIn({ papers }: Fleet, trucker: Trucker, kind: keyof typeof DEEDS): Promise<void> {
  const { app, random, time, phone } = trucker
  const first = papers.length
  await DEEDS[kind]({
    ...{ entries: papers, random, passes: time.passes, isAppDead: app.life.isDead, hands: app.hands },
    notes: ({ number, outcome }: Entry) => note(trucker, `${kind} ${number} on ${phone?.name} is ${outcome}`),
  })
  for (const entries of [phone?.entries, trucker.entries]) entries?.push(...papers.slice(first))
}

export function faultOfEntry({ carrier, driver, name }: Trucker, entry: Entry): Fault | undefined {
  const { kind, number, at, outcome } = entry
  const [atWorkshop] = faultsOfEntries([entry], carrier.holdings, driver.id)
  if (atWorkshop) return { kind: `${kind} at the workshop`, text: `${name}: ${atWorkshop}` }
  const trailer = carrier.holdings.assets.find(({ AN }) => AN === `Trailer 900${trailerOf(number)}`)?.ID
  const isIt =
    kind === 'fuel'
      ? (status: number, start: number) => status === FUEL && start === at - (at % SECOND)
      : (status: number, _: number, vehicle: number) => INSPECTIONS.includes(status) && vehicle === trailer
  const rows = carrier.holdings.logs[driver.id].filter((row) =>
    isIt(row.DUTYSTATUS, row.STARTTIME, row.INSPECTION_ASSETID),
  )
  if (rows.length === 1 || (rows.length === 0 && outcome !== 'stored')) return undefined
  const wrong = rows.length === 0 ? 'lost' : 'doubled'
  return {
    kind: `${kind} ${wrong}`,
    text: `${name}: ${kind} ${number} was ${outcome}, and is in the log ${rows.length} times`,
  }
}
