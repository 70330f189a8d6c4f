/*
 * Gives the driver three ways to make a location: directly on the phone, on a map, or on the
 * carrier's web page. They share one record of what was typed, and each stops first if the name is
 * missing. Only the direct way empties the typed fields here, after the location is made.
 */
import { record } from '../../../core/record.ts'
import { oneAtATime } from '../../../core/screen/oneAtATime.ts'
import { closePage, pushPage } from '../../../core/screen/pages/pageStack.ts'
import { mustWait } from '../../../engine/motion/motionGate.ts'
import { makeLocation, uploadLocations } from '../../../jobs/made/locations.ts'
import { referenceLists } from '../../../records/carrier/referenceLists.ts'
import { getActiveJobs } from '../../../server/lists/companyLists.ts'
import { pickCommodityType } from './commodityTypes.ts'
import { createLocationOnWeb } from './webPortal.ts'

/** The carrier's web pages can't take apostrophes. */
export const withoutApostrophes = (text: string) => text.replaceAll("'", '')

export const NAME_FIRST = 'Please enter a commodity source name first.'

const nothing = () => ({ newJobName: '', newJobAddress: '', newJobCity: '', newJobState: '', newJobZip: '' })

/** Outlives the page: a driver who has to drive on before he is done finds it again. */
const page = record(() => ({ ...nothing(), commodityType: '', isBusy: false, lacksName: false }))

/**
 * The commodity type stays, ready for the next location.
 */
export const forgetTyped = () => Object.assign(page, nothing())

/**
 * Also sets `lacksName`, so that the page can show what is missing, and clears it once a name is
 * there.
 */
function isNamed(): boolean {
  page.lacksName = !page.newJobName
  return !page.lacksName
}

export function openNewLocation() {
  // The record outlives the page, so a complaint from the last visit has to be taken back.
  page.lacksName = false
  /** An `agID`; empty while the carrier's commodities aren't known. */
  page.commodityType ||= referenceLists.commodities[0]?.agID ?? ''

  async function chooseCommodityType(): Promise<void> {
    // Cancelling gives undefined and keeps the former type.
    page.commodityType = (await pickCommodityType(page.commodityType)) ?? page.commodityType
  }

  /** Where the phone is, or at the address that was typed. */
  const createTheCurrentLocation = oneAtATime(page)(async (currentLocation: boolean) => {
    if (!isNamed()) return
    const made = await makeLocation({
      name: withoutApostrophes(page.newJobName),
      commodityType: page.commodityType,
      address: currentLocation ? undefined : addressOf(page),
    })
    // A text in place of a location means that none was made. The page stays open with all that
    // was typed, for another try.
    if (typeof made === 'string') return
    void uploadLocations()
    forgetTyped()
    await closePage('newunscheduledstop')
  })

  async function createTheCurrentLocationFromMap(): Promise<void> {
    if (!isNamed()) return
    await pushPage('createagmap', { jobName: page.newJobName, commodityTypeMap: page.commodityType })
  }

  async function createTheLocation(): Promise<void> {
    if (!isNamed()) return
    // Asked before the page closes, so that a driver who must wait keeps it.
    if (mustWait()) return
    await closePage('newunscheduledstop')
    // `getActiveJobs` runs after pages load in the browser, which is how the new location gets
    // into the phone's list.
    await createLocationOnWeb(withoutApostrophes(page.newJobName), getActiveJobs)
  }

  return {
    page,
    chooseCommodityType,
    createTheCurrentLocation,
    createTheCurrentLocationFromMap,
    createTheLocation,
  }
}

type Typed = Record<'newJobAddress' | 'newJobCity' | 'newJobState' | 'newJobZip', string>

/**
 * Takes the apostrophes out of street, city and state. The zip goes on as typed.
 */
const addressOf = ({ newJobAddress, newJobCity, newJobState, newJobZip }: Typed) => ({
  street: withoutApostrophes(newJobAddress),
  city: withoutApostrophes(newJobCity),
  state: withoutApostrophes(newJobState),
  zip: newJobZip,
})
