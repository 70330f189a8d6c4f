/*
 * Leads the driver from the home page to the other pages and makes the checks that come before
 * each. The ways to a page mostly begin with `mustWait` and end there when it is true; the clock
 * pages ask instead whether a clock-in time is set. What needs the network or a chosen vehicle is
 * refused with a message before anything opens. No state is kept here: position, route and sign-in
 * come from shared records, read at the moment of the tap.
 */
import { goToMessages } from '../comms/messages/goToMessages.ts'
import { getVehicleType, isCanadian } from '../config/facts/ruleChoices.ts'
import { getGPSStatus } from '../config/serverContact.ts'
import {
  getCompanyID,
  getPeopleID,
  getRouteDetailID,
  isSetCurrentJobID,
  isStartClockTimeSet,
} from '../config/signIn.ts'
import { build } from '../core/build.ts'
import { checkConnection } from '../core/screen/connection.ts'
import { openInside } from '../core/screen/markup/messageLink.ts'
import type { PageName } from '../core/screen/pages/pageNames.ts'
import { type PageOptions, pushPage } from '../core/screen/pages/pageStack.ts'
import { modalDisplay, modalHideTry } from '../core/screen/prompts/busy.ts'
import { confirmMessage, showMessage } from '../core/screen/prompts/messages.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { formatDate } from '../core/time/dateTexts.ts'
import { mustWait } from '../engine/motion/motionGate.ts'
import { text } from '../i18n/text.ts'
import { findTown } from '../location/track/lastTown.ts'
import { getBackgroundPoint } from '../location/tracker.ts'
import { stopPage } from '../manifest/sources/kindOfStop.ts'
import { phone } from '../platform/phone.ts'
import { carrierKeys } from '../records/carrier/carrierKeys.ts'
import { referenceLists } from '../records/carrier/referenceLists.ts'
import { type RouteItem, stopOf } from '../records/route/jobList.ts'
import { lastPosition } from '../records/route/lastPosition.ts'
import { routeData } from '../records/route/routeData.ts'
import { getAccountPage } from '../server/hosts/addresses.ts'
import { getAssetList } from '../server/lists/companyLists.ts'
import type { HomeItem } from './panels/homeItems.ts'

/** Opens a page from the home page or a menu. In a moving truck the driver is told to wait instead. */
export async function openPage(name: PageName, options?: PageOptions): Promise<void> {
  if (!mustWait()) await pushPage(name, options)
}

/**
 * The wait check precedes the busy display, so a refused driver sees no loading prompt. `finally`
 * takes the display down whether the page opens or the push fails; a failure still reaches the
 * caller.
 */
export async function goToRouteDetails(): Promise<void> {
  if (mustWait()) return
  modalDisplay(text('Loading Manifest . . .'), MINUTE)
  await pushPage(build.liteVer ? 'routedetails-lite' : 'routedetails').finally(modalHideTry)
}

/**
 * The inspection time is cut to whole seconds: 1700000000987 becomes 1700000000000.
 */
export const goToInspection = () =>
  openPage(isCanadian() ? 'inspectionca' : 'inspection', {
    inspTime: Math.floor(Date.now() / SECOND) * SECOND,
  })

export const jobDetails = ({ RouteDetailID }: RouteItem) => openPage('jobdetails', { RouteDetailID })

/** `done` is called when the driver has added a stop. */
export const goToUnscheduledStop = (done?: () => void) => openPage(stopPage(), done && { returnFcn: done })

/** Takes a picture for a stop of today. */
export async function takePic({ RouteDetailID }: RouteItem): Promise<void> {
  if (mustWait()) return
  // Not awaited, so the camera doesn't have to wait for a position.
  void getBackgroundPoint()
  // A truthy status means that location is off. Here that is only a warning: after the message the
  // camera opens all the same, whereas `showMap` stops at the same condition.
  if (getGPSStatus()) {
    await showMessage(
      'Your Locations Services seem to be disable. Please re-enable them in the device settings.',
      'Location Services',
      'Close',
    )
  }
  // `picTime` is taken after the message, so the time spent reading it doesn't count.
  await pushPage('camera', { RouteDetailID, dVIRPic: false, picTime: Date.now(), tapSignature: true })
}

export async function showMap(): Promise<void> {
  if (mustWait()) return
  // The lite build hands over to the phone's navigation before the location and network checks, so
  // neither applies to it.
  if (build.liteVer) return navigateHere()
  void getBackgroundPoint()
  if (getGPSStatus()) {
    const message = 'Your Locations Services seem to be disable. Cannot access the Map if they are disabled'
    return showMessage(message, 'Location Services', 'Close')
  }
  if (!checkConnection())
    return refuseOffline('You cannot view the Map unless you have an internet connection.')
  await pushPage('map')
}

/**
 * The coordinates are taken before the wait, but city and state only after it, so that a town
 * found by `findTown` is the one named. For Joplin in MO the name reads "Joplin,MO".
 */
async function navigateHere(): Promise<void> {
  const { lat, lon } = lastPosition
  await findTown()
  phone.browser.navigateTo({ lat, lon, name: `${lastPosition.city},${lastPosition.state}` })
}

const refuseOffline = (message: string) => showMessage(message, 'NO INTERNET', 'Close')

/**
 * The counterpart of `showClockOut`: both ask `isStartClockTimeSet`, with opposite answers, so at
 * a given moment one opens its page and the other only explains.
 */
export async function showClockIn(): Promise<void> {
  if (isStartClockTimeSet()) return showMessage('You are already Clocked In', 'Clocked In', 'Close')
  await pushPage('clockin', { title: text('clock.in') })
}

export async function showClockOut(): Promise<void> {
  if (!isStartClockTimeSet()) return showMessage('You are not Clocked In', 'Clocked In', 'Close')
  await pushPage('clockout', { title: text('clock.out') })
}

/** The stop at which the driver has clocked in; undefined without one. */
export const currentStop = () => (isSetCurrentJobID() ? stopOf(getRouteDetailID()) : undefined)

/** Opens what a button below the stops offers. A picture needs a current stop: the carrier files it there. */
export async function showDetail({ page, title }: HomeItem): Promise<void> {
  // Messages and the camera have their own ways in and must be told apart before the general
  // `openPage`. The picture goes through `takePic`, which adds the stop's ID and the location
  // warning.
  if (page === 'messages') return goToMessages()
  if (page !== 'camera') return openPage(page, { title: text(title) })
  const stop = currentStop()
  if (stop) await takePic(stop)
}

/** Opens the carrier's web pages for this driver. */
export async function getPastRoutes(): Promise<void> {
  if (mustWait()) return
  if (!checkConnection()) {
    return refuseOffline('You cannot access the Account area unless you have an internet connection.')
  }
  // An ID of 0 or less counts as no vehicle chosen. The account page is opened with this ID, so
  // the driver is otherwise sent to choose one first.
  if (routeData.routeTractorID > 0) return openAccount()
  // Asked for only when the list is empty, and not awaited: it can load while the driver reads the
  // prompt.
  if (referenceLists.assetList.length === 0) void getAssetList()
  const vehicle = text(getVehicleType())
  await confirmMessage(
    text('You have not selected your {0} yet. Please do that first.', vehicle),
    text('SELECT {0}', vehicle.toUpperCase()),
    ['Ok'],
  )
  // Follows whatever way the prompt was closed, as its answer isn't looked at.
  await goToRouteDetails()
}

function openAccount(): void {
  // `URLSearchParams` escapes the values, so a key with "&" or "+" in it can't break the address.
  // The IDs are numbers elsewhere and become text here.
  const query = new URLSearchParams({
    companyid: String(getCompanyID()),
    companykey: carrierKeys.CompanyKey,
    peopleid: String(getPeopleID()),
    routedate: formatDate(Date.now(), 'YYYY-MM-DD'),
    assetid: String(routeData.routeTractorID),
  })
  openInside(`${getAccountPage()}?${query}`)
}
