// The fuel-additive doser: what the driver has set, and what the doser last told of itself.
import { record } from '../../core/record.ts'
import type { SerialDevice } from '../../platform/links/bluetoothSerial.ts'

/** Goes into a file and a log, so the passwords stand elsewhere: in `DOSER_PASSWORD` and `DOSER_ADMIN_PASSWORD`. */
const firstQuor = () => ({
  name: '',
  address: '',
  userID: '',
  fuelAmount: 40,
  fuelUnits: '0',
  tankCapacity: '0',
  ratio: '2000',
  /** When the doser last told its status; 0 while it hasn't. */
  lastStatus: 0,
  /** 1 when the last dose was completed, 0 when it was not, -1 while nobody knows. */
  doseStatus: -1,
  additiveLevel: -1,
  additiveAvailableOunces: 0,
  additiveAvailablePercent: 0,
  fuelAmountToTreat: 0,
  temperature: '',
  level: '',
  willTreat: '',
  levelMsg: '',
  percentComplete: '',
  fuelAmountComplete: 0,
  lastDosedFuelRecordTime: '',
  lat: 0,
  lon: 0,
  posTimeStamp: 0,
  locationError: '',
})
const firstFuelRecord = () => ({ dateTime: '', volume: 0, lastDosedFuelRecordTime: '' })

export type Quor = ReturnType<typeof firstQuor>

export const quor = record(firstQuor)
export const fuelRecord = record(firstFuelRecord)

export const doser = record(() => ({
  isLoaded: false,
  pairedDosers: [] as SerialDevice[],
  prepared: false,
  /** `dosing`: from when the doser is told the amount until it says that it is done. */
  state: 'free' as 'free' | 'talking' | 'dosing',
  addSuccess: false,
  /** The doser has refused the password. */
  isLockedOut: false,
  incomingQ: '',
  lastDosing: 0,
}))

export function initializeQuor(): void {
  Object.assign(quor, firstQuor())
  Object.assign(fuelRecord, firstFuelRecord())
  Object.assign(doser, { isLoaded: false, prepared: false, addSuccess: false })
}

const UNITS: Record<string, string> = { 1: 'Gallons', 2: 'Liters', 3: 'Imperial Gallons' }
const TANKS: Record<string, string> = { 3: '3 Gallons', 6: '6 Gallons' }
const WARNINGS: Record<number, string> = {
  0: 'Empty, dosing will not start',
  1: 'Warning fill soon',
  3: 'Level sufficient',
}

export const unitsText = (units = quor.fuelUnits) => UNITS[units] ?? 'Not Set'
export const tankCapacityText = (capacity = quor.tankCapacity) => TANKS[capacity] ?? 'Not Set'
export const getAdditiveWarning = (level: number) => WARNINGS[level] ?? ''
