/*
 * Holds the choice of a location to edit or delete. Starting either one sets an errand, which says
 * what is offered and what happens to the location picked. `offered` then filters the list by
 * errand and search text, and `choose` ends the errand and carries it out.
 */
import { shallowReactive } from 'vue'
import { showMessage } from '../../../core/screen/prompts/messages.ts'
import { type Location, referenceLists } from '../../../records/carrier/referenceLists.ts'
import { getActiveJobs } from '../../../server/lists/companyLists.ts'
import { deleteLocation } from './deleteLocation.ts'
import { isNamed, isNoPlace, isOwn, SHORT_HEADING } from './filters.ts'
import { editLocationOnWeb } from './webPortal.ts'

/** What the driver picks a location for, and from which ones. */
type Errand = { offers: (location: Location) => boolean; act: (location: Location) => unknown }

export function openManageLocations() {
  const page = shallowReactive<{ errand?: Errand; sourceJob: string }>({ sourceJob: '' })
  // Fetches the list in the background. `offered` reads the list anew at each call, so it works
  // with whatever is there by then.
  void getActiveJobs()

  const editALocation = () => pick({ offers: () => true, act: ({ JobID }) => editLocationOnWeb(JobID) })

  /** Offers only the carrier's own locations: the server would take another carrier's away from that carrier, too. */
  const chooseAndDeleteLocation = () =>
    pick({
      offers: isOwn,
      act: ({ JobID, JobName }) =>
        deleteLocation(JobID, `Delete a location for job ${JobName} (${JobID}) from the master list`),
    })

  async function pick(errand: Errand): Promise<void> {
    if (referenceLists.activejobs.length === 0)
      return showMessage('You have not added any locations yet.', 'SELECT LOCATION', 'Ok')
    // Clears the search text too, or the last search would narrow the new list.
    Object.assign(page, { errand, sourceJob: '' })
  }

  // Empty while there is no errand.
  const offered = () =>
    referenceLists.activejobs.filter(
      (location) =>
        page.errand?.offers(location) &&
        !isNoPlace(location, SHORT_HEADING) &&
        isNamed(location, page.sourceJob),
    )

  function choose(location: Location): void {
    // Taken out before the page is cleared, so that the list is gone by the time `act` asks its
    // questions.
    const { errand } = page
    page.errand = undefined
    errand?.act(location)
  }

  return { page, offered, choose, editALocation, chooseAndDeleteLocation }
}
