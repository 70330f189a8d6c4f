/*
 * Lets the driver correct what he declared for a past log day. What he types stays apart from what
 * is known until he saves. Saving converts it for the day's papers, corrects them, notes the edits
 * for the office, stores the manifest row and queues the day's log again. Whether the day is
 * certified is asked on opening and again on saving, since that can change while the form is open.
 */
import { convertOdometerToMiles } from '../../config/facts/measures.ts'
import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import { getAssetLPFromID } from '../../config/lookups/assets.ts'
import { getDriverNameFromID } from '../../config/lookups/names.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { build } from '../../core/build.ts'
import { closePage, topPage } from '../../core/screen/pages/pageStack.ts'
import { modalDisplay, modalHideTry } from '../../core/screen/prompts/busy.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { cleanEntry } from '../../core/text/texts.ts'
import { SECOND } from '../../core/text/units.ts'
import { entersOdometers } from '../../elog/aobrd.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { MANIFEST_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { queueAgain } from '../../elog/wholeDays.ts'
import { openForm, refusalTexts } from '../../engine/motion/formPage.ts'
import { text } from '../../i18n/text.ts'
import { storeTrailer } from '../../jobs/made/trailers.ts'
import { tellNotStored } from '../../jobs/tellNotStored.ts'
import { correct, papersOf } from '../../papers/declared.ts'
import { storeManifestRow } from '../../papers/upload/manifestRow.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import type { Papers } from '../../records/route/papers.ts'
import { NO_CO_DRIVER } from '../../records/route/routeData.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import { editEvents } from '../fields/editEvents.ts'
import { backwards } from '../fields/odometerOrder.ts'
import { pickCoDriver, pickTrailer, pickTruck } from '../fields/pickers.ts'
import { typedOver } from '../fields/typedOver.ts'
import { closeManifest } from '../today/closeManifest.ts'
import { entriesOf, type Shown, shownOf } from './declaredDay.ts'

const PAST_MANIFEST_PAGE = 'manifestupdate'

export function openPastManifest(day: number) {
  const { typed, shown, fieldOf } = typedOver(() => shownOf(day))
  void getAssetList()
  void leaveIfCertified()

  // Tells whether the day is certified, also when another page is on top by now. Only a page that
  // is still on top is closed and explained to the driver.
  async function leaveIfCertified(): Promise<boolean> {
    const isCertified = await checkElogLock(day)
    if (!isCertified || topPage() !== PAST_MANIFEST_PAGE) return isCertified
    void closePage(PAST_MANIFEST_PAGE)
    const message = 'To correct your missing information you must uncertify your log'
    void showMessage(message, 'LOG IS CERTIFIED', 'Close')
    return true
  }

  // Undefined means that nothing was picked. The number and trailers become empty texts and not
  // undefined, because `shown` falls back to the known value only for null or undefined.
  async function selectTruck(): Promise<void> {
    const truck = await pickTruck(shown('truck'))
    // If the driver picks another truck, the trailer stays with the old one.
    if (truck !== undefined && truck !== shown('truck'))
      Object.assign(typed, {
        truck,
        truckLicense: getAssetLPFromID(truck),
        truckNumber: '',
        trailers: '',
      })
  }

  // The picker starts from the first trailer in the papers, or 0 without one, and not from what is
  // typed. The picked name replaces the whole list.
  async function selectTrailer(): Promise<void> {
    const trailer = await pickTrailer(papersOf(day).trailers[0] ?? 0)
    if (trailer) typed.trailers = trailer.AN
  }

  async function selectCoDriver(): Promise<void> {
    const coDriver = await pickCoDriver()
    // An ID without a name gets the `NO_CO_DRIVER` text, so that the former co-driver's name
    // doesn't show through.
    if (coDriver !== undefined)
      Object.assign(typed, { coDriver, coDriverName: getDriverNameFromID(coDriver) || NO_CO_DRIVER })
  }

  // Compares what is shown, typed or known: a new end reading is checked against the known start
  // even if the driver typed only one of them.
  const missing = () =>
    refusalTexts({
      endOdometer: entersOdometers(day) && backwards(shown('startOdometer'), shown('endOdometer')),
    })

  async function save(): Promise<boolean> {
    if (await leaveIfCertified()) return false
    if (Object.keys(typed).length === 0) return true
    modalDisplay(text('Saving . . .'), 10 * SECOND)
    return saveManifestUpdate().finally(modalHideTry)
  }

  /** False when the phone couldn't store a new trailer. All else counts from now on, and is stored as soon as there is room. */
  async function saveManifestUpdate(): Promise<boolean> {
    // Comes before any change to the day, so that a trailer that can't be stored leaves the papers
    // as they were.
    const changes = await changesOf(typed)
    if (!changes) {
      tellNotStored()
      return false
    }
    // Must be read before `correct`, since `entriesOf` reads the papers anew each time. Afterwards
    // both sides would be alike, and the office would get no note.
    const before = entriesOf(day)
    correct(day, changes)
    for (const event of editEvents(before, entriesOf(day), day, getVehicleType()))
      void saveEldEdits(event, { type: MANIFEST_EDIT, logDate: day })
    // A row that isn't stored doesn't fail the save: the papers are already corrected, and the
    // driver is only told.
    if (!(await storeManifestRow(day))) void tellUnstored('failed', 'manifest')
    // Each row of the day's log names the truck, so the whole day goes to the carrier again.
    void queueAgain(day, day)
    void storeJobState()
    return true
  }

  return {
    ...openForm({ name: PAST_MANIFEST_PAGE, form: typed, about: () => day, missing, save }),
    day,
    shown,
    fieldOf,
    selectTruck,
    selectTrailer,
    selectCoDriver,
    close: closeManifest,
  }
}

/** Only the fields that the driver has touched. Undefined if the phone couldn't store a new trailer. */
async function changesOf({ trailers, ...typed }: Partial<Shown>): Promise<Partial<Papers> | undefined> {
  // An emptied field holds an empty text, which counts as 0.
  const miles = (shown?: number) => (shown === undefined ? undefined : convertOdometerToMiles(Number(shown)))
  const entries = Object.entries(typed).map(([fact, entry]) => [
    fact,
    typeof entry === 'string' ? cleanEntry(entry) : entry,
  ])
  // Undefined is an untouched field, an empty text one that the driver has cleared. The cleared
  // one goes on to `storeTrailer` too.
  const trailerNames = trailers === undefined ? undefined : cleanEntry(trailers)
  const namesTrailers = trailerNames !== undefined && !build.liteVer
  const trailerIDs = namesTrailers ? await storeTrailer(trailerNames) : undefined
  if (namesTrailers && !trailerIDs) return undefined
  // The odometers stand after the spread, so that the miles replace the readings in the driver's
  // unit.
  const changes = {
    ...Object.fromEntries(entries),
    trailers: trailerIDs,
    trailerNames,
    startOdometer: miles(typed.startOdometer),
    endOdometer: miles(typed.endOdometer),
  }
  // Untouched fields drop out here, while empty texts and 0 stay, so a field can also be cleared.
  return Object.fromEntries(Object.entries(changes).filter(([, value]) => value !== undefined))
}
