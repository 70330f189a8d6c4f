// How carriers differ.
import type { Carrier } from '../carrier/carrier.ts'
import type { Holdings } from '../carrier/holdings.ts'
import { CUSTOMER } from '../carrier/places.ts'
import type { Random } from '../random.ts'
import type { Make } from '../truck/devices/engineDevice.ts'
import { limit } from './limits.ts'

const CARRIERS = {
  'lists no devices'({ assets }: Holdings) {
    for (const asset of assets) asset.FI = ''
  },
  'lists no VINs'({ assets }: Holdings) {
    for (const asset of assets) Object.assign(asset, { VIN: '', OVIN: '' })
  },
  'holds phones to their trucks'({ settings }: Holdings) {
    Object.assign(settings, { AllowConnectToPluginsNotPairedToAsset: 0, AutoAssignBasedOnVin: 0 })
  },
  'rolls out 325'({ settings, switches }: Holdings) {
    settings.UseBLEFWUpdate = 1
    switches.UPDATE_FW2 = '325'
  },
  'lets updates take hours'({ settings }: Holdings) {
    settings.AndroidBLEUpdate = 300
  },
  'asks before a change of trucks'({ settings }: Holdings) {
    settings.ConfirmTruckChange = 1
  },
  /** Where the trucks stand by night, they fetch each load. */
  'loads in its yard'({ places }: Holdings) {
    places.find(({ JobName }) => JobName === 'the yard')!.JobLocationBased = CUSTOMER
  },
}
export type Habit = keyof typeof CARRIERS

export const hasHabits = ({ holdings }: Carrier, habits: Habit[]) => {
  for (const habit of habits) CARRIERS[habit](holdings)
}

const UNLISTED: Habit[] = ['lists no devices', 'lists no VINs']

/** Who forgets to name his truck there isn't found out. */
export const listsNeither = limit('unnamed truck', (habits: Habit[]) =>
  UNLISTED.every((habit) => habits.includes(habit)),
)

/** Only IOSiX and PT30 stand in its list and tell the VIN. A phone finds a PT30 by the list. */
export function habitsOf({ chance, oneOf }: Random, make: Make | 'none'): Habit[] {
  const lacks = oneOf([UNLISTED, ...UNLISTED.map((habit) => [habit])])
  if (make === 'PT30') return chance(15) ? ['lists no VINs'] : []
  if (make !== 'IOSiX') return []
  return [
    ...(chance(33) ? lacks : chance(25) ? (['holds phones to their trucks'] as const) : []),
    ...(chance(20) ? (['rolls out 325'] as const) : []),
  ]
}
