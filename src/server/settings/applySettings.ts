import { geoBackgroundMode } from '../../config/backgroundMode.ts'
import {
  chosenCycle,
  chosenRestart,
  isCanadianRuleSet,
  rulesOfProfile,
  usualCycle,
} from '../../config/facts/ruleChoices.ts'
import { configNumber, isConfigTrue, type Settings, storeSettings } from '../../config/settings.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { tuning } from '../../core/build.ts'
import { CANADIAN_RULES, US_RULES } from '../../core/cycles.ts'
import { signal } from '../../core/signal.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { wholeNumber } from '../../core/values.ts'
import type { DeviceDetails } from '../../platform/handset/device.ts'
import { phone } from '../../platform/phone.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import { type MobileSettings, mobileSettings } from '../../records/carrier/mobileSettings.ts'
import { objectOf } from '../fields.ts'
import { type Reply, setApiTimeout } from '../request.ts'
import { assignGiven, fillRecords, profileOf, takeCarrier, takeTuning } from './settingsRecords.ts'
import { type Occasion, settingsOf } from './settingsReply.ts'
import { isProfileAhead, type Known, knownNow, settle } from './settle.ts'

/** Tells which parts of the app must start anew after new settings. */
export type SettingsNews = {
  /** 'held': the server couldn't be reached, so its last settings were applied again. */
  occasion: Occasion | 'held'
  positionService: boolean
  uploadCycle: boolean
  rapidPing: boolean
  engineSamples: boolean
  /** In ms. How often the log is uploaded by itself; missing if the server doesn't say. */
  logUploadPeriod?: number
}

export const settingsApplied = signal<SettingsNews>()

type Application = { occasion: Occasion; whenAsked: Known; force: boolean }

export async function applyReply(reply: Reply, { occasion, whenAsked, force }: Application): Promise<void> {
  const { platform } = await phone.device.details()
  const now = knownNow()
  if (occasion === 'start') setApiTimeout(reply.API_TIMEOUT)
  else takeProfile(reply, now, whenAsked)
  fillRecords(reply, occasion)
  Object.assign(mobileSettings, objectOf(reply.MOBILE_SETTINGS))
  assignGiven(mobileSettings, heldFields(reply))

  const settings = settingsOf(reply, occasion)
  Object.assign(settings, rulesBehindBorder(settings))
  const changed = await applyAll(settle(settings, now, whenAsked), occasion, platform)
  void storeJobState()
  settingsApplied.emit({
    occasion,
    positionService: occasion === 'refresh' && (force || changed.positionService),
    uploadCycle: occasion === 'refresh' && (force || changed.uploadCycle),
    rapidPing: settings.RAPID_GPS_FREQUENCY !== undefined,
    engineSamples: settings.ECU_DATA_UPLOAD_FREQ !== undefined,
    logUploadPeriod: wholeNumber(reply.ServerLogUpdateLiteFreq),
  })
}

/**
 * For when the server can't be reached: applies its last tuning again. The rules aren't touched, as the driver may have changed them
 * since.
 */
export async function applyHeld(): Promise<void> {
  const { platform } = await phone.device.details()
  const changed = mobileSettings.Rules && (await applyAll({}, 'refresh', platform))
  const nothing = { positionService: false, uploadCycle: false }
  settingsApplied.emit({ occasion: 'held', ...(changed ?? nothing), rapidPing: false, engineSamples: false })
}

async function applyAll(settings: Settings, occasion: Occasion, platform: DeviceDetails['platform']) {
  const position = positionTuning()
  const period = tuning.uploadPeriod
  takeTuning(mobileSettings, occasion, platform.startsWith('iP'))

  const news = { ...settings }
  const rules = rulesOfProfile()
  // Only Android can hide the notice that the app runs in the background.
  if (platform !== 'Android') delete news.BACKGROUND_SILENT_TRUE
  await storeSettings({ ...news, BACKGROUND_UPLOAD: tuning.uploadPeriod })
  // Changed rules go into the driver's profile at once. Otherwise an open set-up page would restore the old ones.
  const isChanged = ([name, value]: [string, unknown]) => value !== rules[name as keyof typeof rules]
  Object.assign(lte, Object.fromEntries(Object.entries(rulesOfProfile()).filter(isChanged)))
  lte.passengerCarrying = isConfigTrue('PASSENGER_CARRYING')
  if (occasion === 'refresh') {
    lte.cycle = configNumber('CYCLE')
    lte.ruleCountry = configNumber('RULE_COUNTRY')
  }
  phone.screen.keepAwake(configNumber('KEEP_DISPLAY_ON') !== 0)
  geoBackgroundMode(configNumber('RUN_BACKGROUND_MODE') !== 0)
  return {
    positionService: positionTuning() !== position,
    uploadCycle: tuning.uploadPeriod !== period,
  }
}

/** If one of these changes, the position service must start anew. */
const POSITION_TUNING = [
  'disableElasticity',
  'fastestLocationInterval',
  'locationInterval',
  'distanceFilter',
  'stationaryRadius',
  'stopTimeout',
  'stopDetectionDelay',
] as const

const positionTuning = () => POSITION_TUNING.map((name) => tuning[name]).join()

const heldFields = (reply: Reply): Partial<MobileSettings> => ({
  Rules: reply.Rules ? objectOf(reply.Rules) : undefined,
  InternetRuntime: wholeNumber(reply.InternetRuntime),
  IoSixRuntime: wholeNumber(reply.IoSixRuntime),
  InternetRuntimeMotion: wholeNumber(reply.InternetRuntimeMotion),
  IoSixRuntimeMotion: wholeNumber(reply.IoSixRuntimeMotion),
  ResetDataOnBadUserKey: wholeNumber(reply.ResetDataOnBadUserKey),
})

/**
 * A driver who has crossed the border keeps that country's rules, although the carrier goes on naming the country from before. They end only
 * when it names another one. An exemption (cycle 0) counts in both countries. When it ends, the driver gets the cycle that he has chosen
 * for the country that he is in.
 */
function rulesBehindBorder({ RULE_COUNTRY, CYCLE }: Settings): Settings {
  const country = isCanadianRuleSet() ? CANADIAN_RULES : US_RULES
  const named = configNumber('CARRIERS_RULE_COUNTRY')
  const isSameWord = RULE_COUNTRY === undefined || RULE_COUNTRY === named
  const hasCrossed = named !== country && !isConfigTrue('AWAITS_OWN_SETTINGS')
  if (!isSameWord || !hasCrossed) return {}
  if (CYCLE === 0) return { RULE_COUNTRY: undefined }
  const isExemptNoMore = CYCLE !== undefined && configNumber('CYCLE') === 0
  return {
    RULE_COUNTRY: undefined,
    CYCLE: isExemptNoMore ? chosenCycle(country) || usualCycle(country) : undefined,
    RESTART_CYCLE: isExemptNoMore ? chosenRestart(country) : undefined,
  }
}

/** Takes over the driver's profile from the carrier, except for fields that he has changed on the phone. */
function takeProfile(reply: Reply, now: Known, whenAsked: Known): void {
  const sent = objectOf(reply.lte)
  assignGiven(lte, settle(profileOf(sent), now, whenAsked))
  if (reply.lte && !isProfileAhead(now, whenAsked)) takeCarrier(sent)
  carrier.DriversLicense = cleanReason(lte.driverLicense)
  mobileSettings.isProfileKnown = true
}
