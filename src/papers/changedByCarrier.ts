// Which of today's truck, trailer and co-driver the carrier has changed since the driver last saw them.
import { getAssetNameFromID } from '../config/lookups/assets.ts'
import { getDriverNameFromID } from '../config/lookups/names.ts'
import { configText, storeSettings } from '../config/settings.ts'
import { routeData } from '../records/route/routeData.ts'

const NAMES = {
  routeTractorID: getAssetNameFromID,
  routeTrailerID: getAssetNameFromID,
  routeCoDriverID: getDriverNameFromID,
}
export type Changed = keyof typeof NAMES
type Ids = Readonly<Record<Changed, number>>

const ALL = Object.keys(NAMES) as Changed[]

/** `name`: what stands there now, as "Truck 207"; '' is none. */
export function changedByCarrier(): { what: Changed; name: string }[] {
  const changed = configText('CHANGED_BY_CARRIER').split(',')
  return ALL.filter((what) => changed.includes(what)).map((what) => ({
    what,
    name: NAMES[what](routeData[what]),
  }))
}

const HIS_OWN = 'his own'

/** The driver has worked on another phone. What the carrier tells next may be his own choice there, so it isn't shown as a change. */
export const expectOwnChanges = () => storeSettings({ CHANGED_BY_CARRIER: HIS_OWN })

/** Compares names, not ids: a trailer that was made on the phone gets another id from the carrier, and stays the same trailer. */
export function noteChanges(before: Ids): void {
  if (configText('CHANGED_BY_CARRIER') === HIS_OWN) {
    forgetChanges()
    return
  }
  const earlier = changedByCarrier().map(({ what }) => what)
  const isNew = (what: Changed) => NAMES[what](before[what]) !== NAMES[what](routeData[what])
  const changed = ALL.filter((what) => earlier.includes(what) || isNew(what))
  if (changed.length > earlier.length) void storeSettings({ CHANGED_BY_CARRIER: changed.join(',') })
}

export const forgetChanges = () => void storeSettings({ CHANGED_BY_CARRIER: '' })
