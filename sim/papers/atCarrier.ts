import type { DayRecord } from '../carrier/holdings.ts'
import type { Week } from '../weeks/week.ts'

export const nameOf = ({ holdings }: Week['carrier'], id: unknown) =>
  Number(id) ? (holdings.assets.find(({ ID }) => ID === Number(id))?.AN ?? `nobody knows ${id}`) : ''

/** A day's truck, trailer, document and co-driver as the carrier knows them, by their names. */
export function toldAtCarrier({ carrier, driver }: Pick<Week, 'carrier' | 'driver'>, day: number) {
  const { drivers, days } = carrier.holdings
  const usual: DayRecord = {
    TRACTORID: driver.truck,
    TRAILERID: driver.trailer,
    ROUTETRACKINGID: driver.document,
  }
  const { TRACTORID, TRAILERID, ROUTETRACKINGID, CODRIVERID } = { ...usual, ...days[driver.id]?.[day] }
  return {
    truck: nameOf(carrier, TRACTORID),
    trailer: nameOf(carrier, TRAILERID),
    document: String(ROUTETRACKINGID),
    coDriver: drivers.find(({ id }) => id === Number(CODRIVERID))?.name,
  }
}
