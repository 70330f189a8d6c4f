import type { DayRecord } from '../../carrier/holdings.ts'
import type { Week } from '../../weeks/week.ts'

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

/** Adds so many trucks, trailers and drivers to the carrier's lists that nobody needs to name one twice. */
export function grow({ carrier }: Pick<Week, 'carrier'>): void {
  const { assets, drivers } = carrier.holdings
  for (const pattern of drivers.slice())
    for (let id = pattern.id + 1000; id < pattern.id + 1010; id++)
      drivers.push({ ...pattern, id, name: `Driver ${id}`, email: '' })
  for (const pattern of assets.slice())
    for (let count = 0; count < 15; count++) {
      const ID = 1000 + assets.length
      assets.push({
        ...pattern,
        ID,
        AN: `Asset ${ID}`,
        VIN: `1XKYDP9X1KJ25${ID}`,
        OVIN: '',
        LP: `P ${ID}`,
        FI: '',
      })
    }
}
