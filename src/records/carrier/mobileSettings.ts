// What the carrier's server last set for this phone. Written by server/mobileSettings.ts; while the manifest is open, it
// changes the two times at rest.
import { record } from '../../core/record.ts'

export type CompanyRules = {
  CompanySetRules?: unknown
  Country?: unknown
  Cycle?: unknown
  RestartCycle?: unknown
  ShortHaulException?: unknown
  ShortHaul100Exception?: unknown
  ShortHaul150AgException?: unknown
  ScraExemption?: unknown
  ReadyMixedExemption?: unknown
  AllowYard?: unknown
  AllowPersonal?: unknown
  CanadianOil?: unknown
  PassengerCarrying?: unknown
  OilWaitingTimeException?: unknown
  /** What else the server sent goes back to it as it came. */
  [field: string]: unknown
}

export type MobileSettings = {
  /** Absent before the first reply. */
  Rules?: CompanyRules
  /** How long the phone stays on the internet and on the engine device's Wi-Fi in turn, in ms. */
  InternetRuntime: number
  IoSixRuntime: number
  InternetRuntimeMotion: number
  IoSixRuntimeMotion: number
  /** Not 0: many rejected user keys in a row erase the driver's data. */
  ResetDataOnBadUserKey: number
  /** The carrier has sent the driver's profile: before that the phone's own would empty the carrier's. */
  isProfileKnown: boolean
}

export const mobileSettings = record<MobileSettings>(() => ({
  InternetRuntime: 0,
  IoSixRuntime: 0,
  InternetRuntimeMotion: 0,
  IoSixRuntimeMotion: 0,
  ResetDataOnBadUserKey: 0,
  isProfileKnown: false,
}))
