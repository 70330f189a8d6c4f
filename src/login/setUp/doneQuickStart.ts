/*
 * Finishes the set-up: cleans the entries in `lte`, passes the company's name and DOT number on,
 * stores the settings and closes the pages. The order matters, because the settings are built from
 * `lte` after unsigned moves were dropped. `leaveSetUp` wraps this for the case that one more page
 * has to close.
 */
import { storeSettings } from '../../config/settings.ts'
import { setCompanyName } from '../../config/signIn.ts'
import { areDetailsDriversOwn, build, isShortHaulBuild } from '../../core/build.ts'
import { popPage } from '../../core/screen/pages/pageStack.ts'
import { withoutQuotes } from '../../core/text/texts.ts'
import { makeLocation, REPORTING_LOCATION, uploadLocations } from '../../jobs/made/locations.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { ADDRESSES } from '../../server/settings/settingsRecords.ts'
import { dropUnsignedMoves, movesOfProfile } from './moves/specialMoves.ts'
import { takeOwnDetails } from './ownDetails.ts'
import { quickSetup } from './quickSetup.ts'
import { closeSetUpPages, oneMove } from './walk.ts'

export async function doneQuickStart(): Promise<void> {
  // Must come before `movesOfProfile` below, which would otherwise store moves that no official
  // has signed for.
  dropUnsignedMoves()
  takeOwnDetails()
  for (const field of ADDRESSES) lte[field] = withoutQuotes(lte[field])
  const companyName = withoutQuotes(lte.companyName)
  // An empty name isn't passed on, so it can't replace the name known from the sign-in.
  if (companyName) {
    lte.companyName = companyName
    setCompanyName(companyName)
  }
  if (isDotNumberOwn()) {
    lte.dotNumber = withoutQuotes(lte.dotNumber)
    carrier.DOTNum = lte.dotNumber
  }
  await storeSettings({
    ...movesOfProfile(),
    ...(lte.passengerCarrying ? { TRUCK_HAS_TRAILER: 0 } : {}),
    DOT_INSPECT_UNLOCK_CODE: quickSetup.unlockCode,
    AG_EXECEPTION_ALWAYS: 0,
  })
  // Not awaited, so that a slow upload of the terminal doesn't hold the pages open.
  void makeHomeTerminal()
  await closeSetUpPages()
}

/** Closes the set-up, and also the page of missing information that may have opened it: its list is outdated by now. */
export const leaveSetUp = oneMove(async () => {
  await doneQuickStart()
  await popPage()
})

const isDotNumberOwn = () => areDetailsDriversOwn() || build.vexaeld === 2

const HOME_TERMINAL = 'Home Terminal'

/** Adds the home terminal to the carrier's places. In editions for local work the driver must report there each day. */
async function makeHomeTerminal(): Promise<void> {
  const { terminalAddress: street, terminalCity: city, terminalState: state, terminalZip: zip } = lte
  // Keeps a second run of the set-up from adding the terminal again. The name is compared without
  // surrounding spaces.
  const isKnown = referenceLists.activejobs.some(({ JobName }) => JobName.trim() === HOME_TERMINAL)
  if (!isShortHaulBuild() || !street || isKnown) return

  const terminal = {
    name: HOME_TERMINAL,
    commodityType: REPORTING_LOCATION,
    address: { street, city, state, zip },
  }
  const made = await makeLocation(terminal, { quiet: true })
  if (typeof made === 'object') await uploadLocations()
}
