import { tuning } from '../../core/build.ts'
import { setHomeTimeZone, todayMidnight } from '../../core/time/clock.ts'
import { appState } from '../../records/app/appState.ts'
import { timeZoneOf } from '../../records/app/timezoneList.ts'
import { lte } from '../../records/carrier/lte.ts'
import { obdData } from '../../records/engine/obdData.ts'
import {
  AS_BREAK,
  AS_ITSELF,
  AS_WAITING,
  type CountsAs,
  duty,
  type MoveOrigin,
  type MoveType,
} from '../../records/log/duty.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { type Duty, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { geoBackgroundMode } from '../backgroundMode.ts'
import { rulesOfProfile } from '../facts/ruleChoices.ts'
import { setOdometers } from '../lookups/routeOdometers.ts'
import { configNumber, configText, isConfigTrue, type Settings, setConfigID } from '../settings.ts'
import {
  setCompanyID,
  setCurrentJobID,
  setPeopleID,
  setRouteDetailID,
  setScheduleID,
  setStartClockTime,
  setStartDayClockTime,
  setUserID,
  setUserKey,
} from '../signIn.ts'
import type { SettingKey } from '../store/settingKeys.ts'

/** Puts the stored settings into memory, and into the records that begin with their values. */
export function restoreState(settings: Settings): void {
  for (const [key, value] of Object.entries(settings)) setConfigID(key as SettingKey, value)
  restoreSignIn()
  restoreHomeZone()
  restoreOdometer()
  Object.assign(lte, rulesOfProfile(), { enterOdometerAOBRD: configNumber('ENTER_ODOMETER_AOBRD') })

  restoreDuty()
  hoursLeft.takingBreak = isConfigTrue('TAKING_BREAK')
  setStartDayClockTime(duty.currentDuty > SLEEPER ? configNumber('CLOCK_IN_DAY') : 0)

  tuning.uploadPeriod = configNumber('BACKGROUND_UPLOAD')
  geoBackgroundMode(configNumber('RUN_BACKGROUND_MODE') === 1)
}

function restoreDuty(): void {
  duty.currentDuty = configNumber('CURRENT_DUTY') as Duty
  duty.chosenDuty = configNumber('CHOSEN_DUTY') as Duty
  duty.chosenAt = configNumber('CHOSEN_DUTY_AT')
  // A break belongs to On Duty, and waiting time to Off Duty. After a long absence his duty may be another one; after a sign-in, his log will tell it.
  const isKept =
    configNumber('CURRENT_DUTY_COUNTS_AS') === (duty.currentDuty === ON_DUTY ? AS_BREAK : AS_WAITING)
  duty.countsAs = isKept ? (configNumber('CURRENT_DUTY_COUNTS_AS') as CountsAs) : AS_ITSELF
  duty.chosenCountsAs = duty.countsAs
  duty.moveType = configNumber('SPECIAL_MOVE_TYPE') as MoveType
  duty.moveOrigin = configNumber('SPECIAL_MOVE_ORIGIN') as MoveOrigin
}

function restoreSignIn(): void {
  setUserID(configText('USERID'))
  setUserKey(configText('USER_KEY'))
  setPeopleID(configNumber('PERSON_ID') || -1)
  setCompanyID(configNumber('COMPANY_ID'))
  appState.agreedToTerms = configNumber('AGREED_TO_TERMS')
  setStartClockTime(configNumber('CLOCK_IN'))
  setCurrentJobID(configNumber('JOB_ID'))
  setScheduleID(configNumber('SCHEDULE_ID'))
  setRouteDetailID(configNumber('ROUTEDETAIL_ID'))
  const [lat, lon, at] = [configNumber('LAST_LAT'), configNumber('LAST_LON'), configNumber('LAST_TIMESTAMP')]
  setLastPosition({ lat, lon, at, accuracyMeters: configNumber('LAST_ACCURACY') })
}

function restoreHomeZone(): void {
  const zone = timeZoneOf(configNumber('HOME_TIMEZONE'))
  if (!zone) return
  setHomeTimeZone(zone.standardOffset, zone.noDst)
  eLogData.currentLogDate = todayMidnight()
}

/** A stored 0 means that there was no reading. */
function restoreOdometer(): void {
  obdData.lastTruckDistance = configNumber('LAST_TRUCK_DISTANCE') || -1
  const [currDistance, currMileage] = [configNumber('CURR_DISTANCE'), configNumber('CURR_MILEAGE')]
  setOdometers({ currDistance: currDistance || null, currMileage: currMileage || null })
}
