// Inspections, fuel purchases and border crossings. Each must stand in the log once, and once at the carrier's workshop if that needs it.
import { SECOND } from '../../src/core/text/units.ts'
import { LAST_SERVER_ID } from '../../src/records/carrier/referenceLists.ts'
import { BORDER_CROSSED, BORDER_TO_ALBERTA, FUEL, INSPECTIONS } from '../../src/records/log/elogRow.ts'
import type { LogRow } from '../carrier/logRow.ts'
import { faultsOfEntries } from '../weeks/papers/atCarrier.ts'
import { fuel, inspect } from '../weeks/papers/deeds.ts'
import type { Clerk, Entry } from '../weeks/papers/entries.ts'
import { note } from '../weeks/week.ts'
import type { Fault, Fleet, Trucker } from './fleet.ts'

const DEEDS = {
  fuel,
  /** Each inspection is of another trailer. A second one of the same trailer in one duty would replace the first. */
  inspection: (clerk: Clerk) => inspect(clerk, trailerOf(100 + clerk.entries.length)),
}
const trailerOf = (number: number) => `Trailer 900${number}`

export const BORDER_CROSSING = 'border crossing'

/** The driver fills in a form on the phone in his hand. */
export async function fillsIn({ papers }: Fleet, trucker: Trucker, kind: keyof typeof DEEDS): Promise<void> {
  const { app, random, time, phone } = trucker
  const first = papers.length
  await DEEDS[kind]({
    ...{ entries: papers, random, passes: time.passes, isAppDead: app.life.isDead, hands: app.hands },
    notes({ number, outcome }: Entry) {
      const does = outcome === 'unknown' ? 'fills in' : 'hears that it is'
      note(trucker, `${does} ${outcome === 'unknown' ? `${kind} ${number} on ${phone?.name}` : outcome}`)
    },
  })
  for (const entries of [phone?.entries, trucker.entries]) entries?.push(...papers.slice(first))
}

export const isCrossing = (status: number, start: number, { at }: Entry) =>
  BORDER_CROSSED < status && status <= BORDER_TO_ALBERTA && start === at

function isRowOf(entry: Entry): (row: LogRow) => boolean {
  const { kind, at } = entry
  if (kind === BORDER_CROSSING) return (row) => isCrossing(row.DUTYSTATUS, row.STARTTIME, entry)
  if (kind === 'fuel') return (row) => row.DUTYSTATUS === FUEL && row.STARTTIME === at - (at % SECOND)
  return (row) => INSPECTIONS.includes(row.DUTYSTATUS) && Number(row.INSPECTIONTIME) === at
}

export function faultOfEntry(trucker: Trucker, entry: Entry): Fault | undefined {
  const { carrier, driver, name } = trucker
  const { kind, number, outcome } = entry
  const [atWorkshop] = kind === BORDER_CROSSING ? [] : faultsOfEntries([entry], carrier.holdings, driver.id)
  if (atWorkshop) return { kind: `${kind} at the workshop`, text: `${name}: ${atWorkshop}` }
  const { [driver.id]: own, ...others } = carrier.holdings.logs
  const isIt = isRowOf(entry)
  if (Object.values(others).flat().some(isIt))
    return { kind: `${kind} in another driver's log`, text: `${name}: ${kind} ${number}` }
  const [row, ...doubles] = own.filter(isIt)
  // A lost phone can't tell which trailer its id stood for. This trailer has no id of the carrier's.
  const isUnnamed = outcome === 'stored' && row?.INSPECTION_ASSETID > LAST_SERVER_ID
  if (isUnnamed) return { kind: `${kind} of a trailer without a number`, text: `${name}: ${kind} ${number}` }
  if (row ? doubles.length === 0 : outcome !== 'stored') return undefined
  return {
    kind: `${kind} ${row ? 'doubled' : 'lost'}`,
    text: `${name}: ${kind} ${number} was ${outcome}, and is in the log ${row ? 1 + doubles.length : 0} times`,
  }
}
