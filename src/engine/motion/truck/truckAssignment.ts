import { isSerialDevice } from '../../../config/facts/engineDevice.ts'
import { getVehicleType } from '../../../config/facts/ruleChoices.ts'
import {
  companyHasFobs,
  getAssetIDFromFob,
  getAssetIDFromOVin,
  getAssetNameFromID,
  getFobFromAssetID,
  setFobIDForAssetID,
} from '../../../config/lookups/assets.ts'
import { odometersOf, wayBetween } from '../../../config/lookups/odometerReadings.ts'
import { countTo, doesEngineCount, setOdometers } from '../../../config/lookups/routeOdometers.ts'
import { putOnRoute } from '../../../config/lookups/routeVehicle.ts'
import {
  isCountBorrowed,
  linkedEngine,
  nameOf,
  noteRide,
  seatEngine,
  trucksListed,
  whoseEngine,
} from '../../../config/lookups/whoseEngine.ts'
import { showNotice } from '../../../config/notices.ts'
import { getLastJobGetTime } from '../../../config/serverContact.ts'
import { configNumber, configText, setConfigSettingsStr, storeSettings } from '../../../config/settings.ts'
import { storeJobState } from '../../../config/snapshot/storeJobState.ts'
import { DAY_UNIX, MINUTE } from '../../../core/text/units.ts'
import { todayMidnight } from '../../../core/time/clock.ts'
import { isDue } from '../../../core/time/timeSince.ts'
import { changeDay, NO_CHANGE } from '../../../elog/changeDay.ts'
import { MANIFEST_EDIT, saveEldEdits } from '../../../elog/events/eldEvents.ts'
import { isDutyOrMove, isInSameTruck } from '../../../elog/rows/dayRows.ts'
import { text } from '../../../i18n/text.ts'
import { aboard, engineMph } from '../../../location/aboard.ts'
import { engineHeard, speedBroadcasting } from '../../../records/engine/engineHeard.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { obdData } from '../../../records/engine/obdData.ts'
import { pairingReport } from '../../../records/engine/pairingReport.ts'
import { DRIVING, type ElogRow } from '../../../records/log/elogRow.ts'
import { routeData } from '../../../records/route/routeData.ts'
import { linkNews } from '../../deviceLine.ts'
import { tellRoute } from '../../values/readings.ts'
import { routeSaveWished } from '../../wishes.ts'
import { gpsMph, isPhoneRiding } from '../speeds.ts'
import { devicesOnBoard, followRide, isNear, isUnderWay, setOutAt } from './ride.ts'
import { FAST, judgeTruck, type TruckFacts } from './truckRule.ts'

/** Puts the truck that the phone rides in on the route. */
export function findTruck(): void {
  followRide(isPhoneFast())
  if (pairingReport.companyTabletPairing) return
  const { assign, pair, isSearching } = judgeTruck(truckFacts())
  if (assign) correctTruck(assign.truck, assign.by)
  else if (isUnderWay() && engineHeard() === 'talks' && engineMph() > FAST) {
    // The phone rides with another engine now. If it comes back to the first one, the app may name that truck again.
    if (lastNamed().engine !== nameOf(linkedEngine())) void setConfigSettingsStr('LAST_NAMED_TRUCK', '')
    noteRide()
  }
  if (pair) pairDevice(pair)
  if (!isSearching || engineHeard() === 'talks') return
  if (isCountBorrowed()) countAnew()
  forgetAbsentDevice()
}

/** The route's odometer came from an engine that has stayed behind, in the truck before this one. It begins anew, from 0. */
function countAnew(): void {
  setOdometers({ routeODStart: 0, routeODEnd: 0 })
  routeSaveWished.emit()
}

const isPhoneFast = () => isPhoneRiding() || (obdData.lastTruckSpeed > FAST && aboard())

/** The truck that the app itself has put on the route in the last 24 hours, and the engine that showed it. It outlasts a restart. */
function lastNamed() {
  const [truck, engine = '', at] = configText('LAST_NAMED_TRUCK').split(' ')
  return { truck: isDue(Number(at), DAY_UNIX) ? 0 : Number(truck), engine }
}

const engineOnBoard = () =>
  engineHeard() === 'talks' ? linkedEngine() : { serial: onlySerialOnBoard(), vin: '' }

function truckFacts(): TruckFacts {
  const { lastVIN } = obdData
  const truck = routeData.routeTractorID
  const [serial, engine] = [onlySerialOnBoard(), engineOnBoard()]
  const nothingWaits = getLastJobGetTime() > 0 && pairingReport.fobIDAssign === ''
  return {
    engineMph: obdData.lastTruckSpeed,
    gpsMph: gpsMph(),
    isUnderWay: isUnderWay(),
    speedBroadcasting: speedBroadcasting(),
    routeTruck: truck,
    isHis: whoseEngine(engine) === 'his',
    serial,
    truckOfSerial: trucksListed({ ...engine, serial, vin: '' }).at(-1) ?? -1,
    // A VIN with a "-" comes from the carrier's list, not from the engine.
    truckOfVin: engineHeard() === 'talks' && !lastVIN.includes('-') ? getAssetIDFromOVin(lastVIN) : -1,
    companyHasFobs: companyHasFobs(),
    mayPair: truck > 0 && !getFobFromAssetID(truck) && nothingWaits,
    allowsUnpaired: configNumber('ALLOW_CONNECT_TO_PLUGINS_NOT_PAIRED_TO_ASSET') === 1,
    assignsByVin: configNumber('AUTO_ASSIGN_BASED_ON_VIN') === 1,
    assignsFobs: configNumber('AUTO_ASSIGN_FOBS') === 1,
  }
}

/** Other companies' trucks are on the road, too: a device of the carrier's own comes before them. */
function onlySerialOnBoard(): string {
  const serials = devicesOnBoard().map(({ serial }) => serial)
  const own = serials.filter((serial) => getAssetIDFromFob(serial) > 0)
  const [serial, ...others] = own.length > 0 ? own : serials
  return others.length > 0 ? '' : (serial ?? '')
}

/** Puts the truck on the route, but only once. If the driver then names another truck, he knows better: the engine counts as that one's. */
function correctTruck(truck: number, by: 'fob' | 'VIN'): void {
  const engine = engineOnBoard()
  const last = lastNamed()
  const isRefuted = last.truck === truck && last.engine === nameOf(engine)
  const named = [truck, nameOf(engine), Date.now()].join(' ')
  void storeSettings({ LAST_NAMED_TRUCK: isRefuted ? '' : named })
  if (isRefuted) seatEngine(engine)
  else assignTruck(truck, by)
}

/** The app has named a truck by a device's serial. If its engine has the VIN of another one, the device was moved there. */
export function believeVin(): void {
  const [{ truck, engine }, linked] = [lastNamed(), linkedEngine()]
  const itsTruck = getAssetIDFromOVin(obdData.lastVIN)
  const isNamed = truck === routeData.routeTractorID && engine === nameOf(linked)
  if (!isNamed || itsTruck <= 0 || itsTruck === truck) return
  void storeSettings({ LAST_NAMED_TRUCK: '' })
  assignTruck(itsTruck, 'VIN')
  seatEngine(linked)
}

function assignTruck(truck: number, by: 'fob' | 'VIN'): void {
  const { routeTractorID, routeODEnd } = routeData
  const hadTruck = routeTractorID > 0
  putOnRoute(truck)
  // Others may have driven it since the phone knew its odometer last.
  if (engineHeard() === 'talks') tellRoute(linkedEngine().miles ?? 0)
  void bookBeginOfDrive(routeTractorID, routeODEnd ?? 0)
  if (by === 'fob') Object.assign(pairingReport, { fobIDAssign: '', fobIDTruck: 0 })

  const [vehicle, name] = [getVehicleType(), getAssetNameFromID(truck)]
  showNotice(text('You are in {0}. Your papers say so now.', name))
  const reproach = hadTruck ? `The wrong ${vehicle} was selected in the manifest. ` : ''
  const proof = by === 'fob' ? 'installed ELD' : 'VIN'
  const edit = `${reproach}Assigning ${vehicle} ${name} based on the ${proof}.`
  void saveEldEdits(edit, { type: MANIFEST_EDIT })
  void storeSettings({ LAST_TIME_ASSET_VERIFIED: todayMidnight() })
  routeSaveWished.emit()
}

/** Who set out so soon after his drive began can't have changed trucks on the way: he has driven this one from the start. */
const JUST_BEGUN = 5 * MINUTE

/**
 * The phone has counted this drive's way for the truck `before` until now, up to the odometer `counted`. If that truck's engine hasn't been heard since
 * a drive of today began, it has stayed behind, and the driver has been in this one since then.
 */
async function bookBeginOfDrive(before: number, counted: number): Promise<void> {
  const heardAt = odometersOf(before).at
  const isKnown = heardAt > 0 || getFobFromAssetID(before) !== ''
  const { routeTractorID: assetid, routeODEnd } = routeData
  const since = Math.min(isKnown ? heardAt - MINUTE : Infinity, setOutAt() - JUST_BEGUN)
  const way = ({ odometer }: ElogRow) => wayBetween(Number(odometer), counted)
  let miles = routeODEnd
  await changeDay(todayMidnight(), (rows) => {
    const own = rows.filter((row) => isDutyOrMove(row) && isInSameTruck(row, { assetid: before }))
    const first = own.find(({ status, starttime }) => status === DRIVING && starttime >= since)
    if (!first) return NO_CHANGE
    if (routeODEnd && !doesEngineCount()) miles = routeODEnd + way(first)
    const here = own.filter(({ starttime }) => starttime >= first.starttime)
    const updates = here.map((row) => ({ ...row, assetid, odometer: miles && miles - way(row) }))
    return { ...NO_CHANGE, updates }
  })
  if (miles && miles !== routeODEnd) countTo(miles)
}

function pairDevice(serial: string): void {
  Object.assign(pairingReport, { fobIDAssign: serial, fobIDTruck: routeData.routeTractorID })
  setFobIDForAssetID(routeData.routeTractorID, serial)
  void storeJobState()
  forgetDevice()
}

/** Forgets the chosen device if it isn't near: it was left behind, in another truck. */
function forgetAbsentDevice(): void {
  // An adapter over Bluetooth serial is never listed as near. It would be forgotten again before each attempt to link to it.
  if (isSerialDevice()) return
  // A device that is linked stays, even if it hasn't spoken yet. In a browser it has no serial, by which it could be found below.
  if (!configText('MODEM_ADDRESS') || engineHeard() !== 'none') return
  const chosen = configText('MODEM_SN')
  if (engineLink.devices.some((device) => device.serial === chosen && isNear(device))) return
  if (!chosen) linkNews.emit('broken')
  forgetDevice()
}

const forgetDevice = () => void storeSettings({ MODEM_NAME: '', MODEM_ADDRESS: '', MODEM_SN: '' })
