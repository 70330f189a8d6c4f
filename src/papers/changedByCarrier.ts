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

/** With its name now; '' is none. */
export function changedByCarrier(): { what: Changed; name: string }[] {
  const changed = configText('CHANGED_BY_CARRIER').split(',')
  return ALL.filter((what) => changed.includes(what)).map((what) => ({
    what,
    name: NAMES[what](routeData[what]),
  }))
}

const HIS_OWN = 'his own'

/** He has worked with another phone, and may have chosen there what the carrier tells next. */
export const expectOwnChanges = () => storeSettings({ CHANGED_BY_CARRIER: HIS_OWN })

/** One that was made on the phone gets another id from the carrier, and stays the same. */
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

export function forgetChanges(): void {
  if (configText('CHANGED_BY_CARRIER')) void storeSettings({ CHANGED_BY_CARRIER: '' })
}
