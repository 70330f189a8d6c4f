// The finder connects to one device after the other, to read which truck it sits in.

import { configText, storeSettings } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { MILES_PER_KM, SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { phone } from '../../platform/phone.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { engineHeard, hearing } from '../../records/engine/engineHeard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { getAssetListAdmin } from '../../server/lists/companyLists.ts'
import { disconnectCurrent } from '../ble/connection.ts'
import { linkOverBle } from '../ble/iosixLink.ts'
import { scan } from '../ble/scan.ts'
import { addressOf, isSameDevice } from '../devices/names.ts'
import { storeModem } from '../devices/nearDevices.ts'
import { closeLinks } from '../keepLink.ts'
import { takeRoad } from '../road.ts'
import { addATruckToList, type FoundTruck, finder, isWholeID, showTrucks } from './foundTrucks.ts'

const { after, every, cancel } = ownTimers()

const ROUND = 11 * SECOND
const READING = 10 * SECOND
/** A device that can't be reached is given up after this time, and the next one has its turn. */
const PATIENCE = 60 * SECOND
const TIMERS = ['start the truck', 'round', 'display', 'nothing heard', 'connect', 'next device']

const inspection = record(() => ({ begunAt: 0, ownDevice: '' }))

/** Opens the finder, and returns what closes it. That resolves once the phone has forgotten the inspected devices. */
export function openFinder(): () => Promise<void> {
  let notice: { close(): void } | undefined
  // By then the administrator sees the page behind the question.
  after('start the truck', 1500, () => {
    notice = phone.dialogs.alert('Please start the truck', 'START TRUCK', 'Ok')
  })
  inspection.ownDevice = configText('LAST_MODEM_ADDRESS')
  // The link to the tablet's own truck ends: while one device talks, no other can be linked.
  closeLinks()
  void letGo()
  findTrucksNearby()
  every('display', 2 * SECOND, showTrucks)
  return () => {
    notice?.close()
    TIMERS.forEach(cancel)
    return letGo()
  }
}

export function refreshTrucks(): void {
  void getAssetListAdmin()
  void letGo()
  findTrucksNearby()
}

async function letGo(): Promise<void> {
  disconnectCurrent()
  cancel('connect')
  cancel('next device')
  forgetInspected()
  await forgetDevice()
}

/** Else the next driver's search would begin with the truck that the finder looked at last. */
const forgetDevice = () =>
  storeSettings({ MODEM_NAME: '', MODEM_SN: '', MODEM_ADDRESS: '', LAST_MODEM_ADDRESS: inspection.ownDevice })

function forgetInspected(): void {
  Object.assign(engineLink, { searchingForVinID: '', adminVin: '' })
  obdData.ignitionOn = undefined
  dashboard.rawOdometer = null
}

function findTrucksNearby(): void {
  Object.assign(finder, { trucks: [], enableManualTruckAdd: false })
  showTrucks()
  listen()
  every('round', ROUND, () => {
    inspect()
    listen()
  })
}

function listen(): void {
  void scan(10, addATruckToList)
  after('nothing heard', 15 * SECOND, () => {
    finder.enableManualTruckAdd ||= finder.trucks.length === 0
  })
}

function inspect(): void {
  const { searchingForVinID } = engineLink
  if (!searchingForVinID) {
    beginNext()
    return
  }
  const truck = finder.trucks.find(({ deviceID }) => isSameDevice(deviceID, searchingForVinID))
  if (truck && hearing.road && isDue(hearing.linkedAt, READING)) {
    readOut(truck)
    endInspection()
  } else if (!truck || isDue(inspection.begunAt, PATIENCE)) endInspection()
  else if (engineHeard() === 'none') void linkOverBle()
}

/** Connects to the device that has waited longest. One that didn't answer gets another turn after the others. */
function beginNext(): void {
  const [truck] = finder.trucks
    .filter(({ deviceID, vin }) => vin === undefined && isWholeID(deviceID))
    .toSorted((one, other) => one.triedAt - other.triedAt)
  if (!truck) return
  truck.triedAt = Date.now()
  inspection.begunAt = Date.now()
  disconnectCurrent()
  const { deviceID } = truck
  engineLink.searchingForVinID = deviceID
  // `bufferUpdated` still says that all records are fetched, but from the truck before. With that, a tablet that has lain
  // still for long would get no link.
  engineLink.bufferUpdated = false
  storeModem({ name: deviceID, serial: deviceID, address: addressOf(deviceID) })
  after('connect', 2 * SECOND, () => {
    void takeRoad('Bluetooth LE')
    void linkOverBle()
  })
}

function readOut(truck: FoundTruck): void {
  const km = dashboard.rawOdometer
  Object.assign(truck, {
    vin: engineLink.adminVin,
    ignitionOn: obdData.ignitionOn,
    odometer: km === null ? undefined : Math.round(km * MILES_PER_KM),
  })
}

function endInspection(): void {
  disconnectCurrent()
  void forgetDevice()
  after('next device', 2 * SECOND, forgetInspected)
}
