/*
 * Adds a commodity location at a spot picked on the map. The returned `page` holds the name and
 * the commodity type, which the functions read and change. `createNewJobHere` goes through name,
 * question and storing in that order, and each of them can end it early; the upload and the
 * closing of pages come only after the location is made.
 */
import { shallowReactive } from 'vue'
import { closePage } from '../../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../../core/screen/prompts/messages.ts'
import { makeLocation, uploadLocations } from '../../../jobs/made/locations.ts'
import { pickCommodityType } from '../locations/commodityTypes.ts'
import { forgetTyped, withoutApostrophes } from '../locations/newLocation.ts'

const QUESTION =
  'Make sure your drop off or pick up will be within the radius shown around this location. Do you want to add this as a source?'

export type NewSource = { jobName?: string; commodityTypeMap?: string }

export function openNewSource({ jobName = '', commodityTypeMap = '' }: NewSource) {
  /** The driver enters the name here, unless he has done so on the page before. */
  const enterLocation = jobName === ''
  const page = shallowReactive({ newJobForMap: jobName, commodityTypeMap, lacksName: false })

  async function chooseCommodityType(): Promise<void> {
    // A picker that gives nothing back leaves the earlier type in place.
    page.commodityTypeMap = (await pickCommodityType(page.commodityTypeMap)) ?? page.commodityTypeMap
  }

  async function createNewJobHere(position: { lat: number; lon: number }): Promise<void> {
    page.lacksName = !page.newJobForMap
    if (page.lacksName) return
    if ((await confirmMessage(QUESTION, 'CREATE COMMODITY SOURCE', ['Yes', 'No'])) !== 1) return
    const made = await makeLocation({
      name: withoutApostrophes(page.newJobForMap),
      commodityType: page.commodityTypeMap,
      position,
    })
    // A string means that there is no new location: the pages stay open and the typed name is
    // kept.
    if (typeof made === 'string') return
    void uploadLocations()
    forgetTyped()
    // Back to where the driver came from to make a location.
    const before = enterLocation ? (['agmap'] as const) : (['newunscheduledstop', 'managelocations'] as const)
    // One after the other, this map first.
    for (const name of ['createagmap', ...before] as const) await closePage(name)
  }

  return { page, enterLocation, chooseCommodityType, createNewJobHere }
}
