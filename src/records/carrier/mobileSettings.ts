// The settings that the carrier's server last sent to this phone. Written by server/mobileSettings.ts. While the manifest is open, its
// page changes `InternetRuntime` and `IoSixRuntime`.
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
  /** Fields that the app doesn't know go back to the server as they came. */
  [field: string]: unknown
}

export type MobileSettings = {
  /** Absent before the first reply. */
  Rules?: CompanyRules
  /** In ms. The phone uses the internet and the engine device's Wi-Fi in turn: how long each, in a standing truck and in a moving one. */
  InternetRuntime: number
  IoSixRuntime: number
  InternetRuntimeMotion: number
  IoSixRuntimeMotion: number
  /** Not 0: the driver's data is erased after the server has rejected his key many times in a row. */
  ResetDataOnBadUserKey: number
  /** The carrier has sent the driver's profile. Before that the phone doesn't send its own, which would empty the carrier's. */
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
