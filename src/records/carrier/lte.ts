// The profile of the driver and his carrier. Written by config/ (stored settings), server/ (the server's reply) and login/ (set-up).
import { record } from '../../core/record.ts'

export type Lte = {
  companyName: string
  driverName: string
  companyAddress: string
  companyCity: string
  companyState: string
  companyZip: string
  companyLat: number
  companyLon: number
  terminalAddress: string
  terminalCity: string
  terminalState: string
  terminalZip: string
  sameAsCompany: boolean
  cellNum: string
  IFTAEmail: string
  dotNumber: string
  /** Number, a blank, state. */
  driverLicense: string
  /** Sent to the server, but never stored or logged. */
  password: string
  /** 1: the driver has changed the profile, and it goes with the next settings request. */
  changes: 0 | 1
  /** 1: the quick set-up is open, and no reply of the server changes the profile. */
  quickSetupInProcess: 0 | 1
  /** 0: the driver is exempt from the rules. Absent until the settings are loaded. */
  cycle?: number
  /** Under this number `restartOf` knows how many hours a restart takes. */
  restartCycle?: number
  /** 1 Canada, 0 US. */
  ruleCountry?: number
  /** 1 to 3, in the order of `opZone`. */
  operatingZone?: number
  allowYard: boolean
  allowPersonal: boolean
  passengerCarrying: boolean
  shortHaulException: boolean
  shortHaul100Exception: boolean
  shortHaul150AgException: boolean
  oilWaitingTimeException: boolean
  readyMixedExemption: boolean
  scraExemption: boolean
  canadianOil: boolean
  keepDisplayOn: boolean
  detectDrivingWhileOffDuty: boolean
  enterOdometerAOBRD: number
  /** Not 0: the log editor doesn't mark what the driver entered. */
  hideM: number
  DaysBackCertifyRequired?: number
  requireUnassignedDriveCheckOnCertify: number
  numDaysPastUnidentifiedUpdate: number
  updateUnidentifiedForCertified?: number
  updateUnidentifiedForDayNoDriving?: number
}

const emptyLte = (): Lte => ({
  companyName: '',
  driverName: '',
  companyAddress: '',
  companyCity: '',
  companyState: '',
  companyZip: '',
  companyLat: 0,
  companyLon: 0,
  terminalAddress: '',
  terminalCity: '',
  terminalState: '',
  terminalZip: '',
  sameAsCompany: false,
  cellNum: '',
  IFTAEmail: '',
  dotNumber: '',
  driverLicense: '',
  password: '',
  changes: 0,
  quickSetupInProcess: 0,
  allowYard: false,
  allowPersonal: false,
  passengerCarrying: false,
  shortHaulException: false,
  shortHaul100Exception: false,
  shortHaul150AgException: false,
  oilWaitingTimeException: false,
  readyMixedExemption: false,
  scraExemption: false,
  canadianOil: false,
  keepDisplayOn: false,
  detectDrivingWhileOffDuty: false,
  enterOdometerAOBRD: 0,
  hideM: 0,
  requireUnassignedDriveCheckOnCertify: 1,
  numDaysPastUnidentifiedUpdate: 1,
})

export const lte = record<Lte>(emptyLte)
