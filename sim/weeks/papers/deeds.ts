import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import type { FilePath } from '../../../src/platform/storage/files.ts'
import { type Clerk, enter, type Hands, lastHands } from './entries.ts'

/** Something that a driver enters beside his duties. Ask the app only within `enter`: one that was killed never answers. */
type Deed = (clerk: Clerk) => Promise<unknown>

const handsOf = ({ hands = lastHands }: Pick<Clerk, 'hands'>) => hands()

/** A file of this length, by which it is recognised at the carrier. */
async function fileOf(clerk: Clerk, length: number): Promise<FilePath> {
  const { phone } = await handsOf(clerk)
  const path: FilePath = `cache/tempfiles/${Date.now()}-${length}.png`
  await phone.files.write(path, 'x'.repeat(length))
  return path
}

/** Returns a function that signs on the signature page, once that opens. */
async function signs(clerk: Clerk): Promise<(number: number) => Promise<void>> {
  const { pageStack } = await handsOf(clerk)
  const { length } = pageStack.pages
  const asked = () => pageStack.pages.slice(length).find(({ name }) => name === 'signature')
  return async (number) => {
    for (let left = 10; left > 0 && !asked(); left--) await clerk.passes(SECOND)
    const page = asked()
    if (!page) return
    const filePath = await fileOf(clerk, number)
    pageStack.pages.pop()
    const { signed } = page.options as { signed(signature: object): void }
    signed({ dataURL: '', filePath, sigJobContact: `Signer ${number}` })
  }
}

/** The page for another purchase than the one that his full phone has refused: he gives that one up, asked or not. */
export async function opensFuelStop(
  { openFuelStop }: Pick<Hands, 'openFuelStop'>,
  { passes }: Pick<Clerk, 'passes'>,
) {
  const page = openFuelStop()
  await passes(6 * SECOND)
  if (page.form.gallons === '') return page
  Object.assign(page.form, { gallons: '', fuelCost: '', fuelNotes: '' })
  void page.leave()
  await passes(SECOND)
  return openFuelStop()
}

export const fuel: Deed = async (clerk) => {
  const hands = await handsOf(clerk)
  const { openFuelStop } = hands
  return enter(clerk, 'fuel', async (number) => {
    const page = await opensFuelStop(hands, clerk)
    Object.assign(page.form, { gallons: number, fuelNotes: `Pump ${number}` })
    await page.exit()
    // What isn't stored waits for the next page from a second later on.
    await clerk.passes(2 * SECOND)
    return openFuelStop().form.gallons === ''
  })
}

const repair: Deed = async (clerk) => {
  const { routeData, signVehicleRecord, storeVehicleRecord } = await handsOf(clerk)
  const store = async (number: number) => {
    const logtime = Date.now()
    const dvirsigtime = await signVehicleRecord(() => logtime, `Signer ${number}`)
    if (!dvirsigtime) return false
    const { routeTractorID: assetid } = routeData
    const record = { type: 7, parts: `Part ${number}`, pictureid: 0 }
    return (await storeVehicleRecord({ assetid, logtime, dvirsigtime, ...record })) === 'stored'
  }
  return enter(clerk, 'repair', store, { meanwhile: await signs(clerk) })
}

/** An inspection of one of four trailers. The first one of each makes that trailer. */
const inspection: Deed = (clerk) => inspect(clerk, `Trailer 900${clerk.random.below(4)}`)

export async function inspect(clerk: Clerk, trailerAssetName: string) {
  const { emptyForm, saveInspection, signVehicleRecord } = await handsOf(clerk)
  const chosen = { assetType: 2, trip: 2, postInspection: 0, trailerAssetName } as const
  const store = async (number: number) => {
    const inspTime = Date.now()
    const signedAt = await signVehicleRecord(() => inspTime)
    if (!signedAt) return false
    return saveInspection({ ...emptyForm({ inspTime }), signedAt, ...chosen, comments: `Lamp ${number}` })
  }
  return enter(clerk, 'inspection', store, { meanwhile: await signs(clerk) })
}

const photo: Deed = async (clerk) => {
  const { momentNow, storePicture } = await handsOf(clerk)
  return enter(clerk, 'photo', async (number) => {
    const [mainpic, annotatepic] = [await fileOf(clerk, 10), await fileOf(clerk, number)]
    return storePicture({ pictime: Date.now(), made: momentNow(), mainpic, annotatepic, audiofile: '' })
  })
}

/**
 * The number in the name of a stop that the driver has made, or else its id. The carrier gives such a stop another id, but its name stays.
 */
export const placeOf = ({ JobName, RouteDetailID }: { JobName: string; RouteDetailID: number }) =>
  Number(/^Pit (\d+)$/.exec(JobName)?.[1] ?? RouteDetailID)

/** A delivery at a stop of today where the driver hasn't delivered yet. */
const delivery: Deed = async (clerk) => {
  const { jobList, storeDelivery } = await handsOf(clerk)
  const served = clerk.entries.filter(({ kind }) => kind === 'delivery').map(({ place }) => place)
  const stop = jobList.joblistAll.find(
    (item) => item.JobID > 0 && item.routeDay === todayMidnight() && !served.includes(placeOf(item)),
  )
  if (!stop) return
  const store = async (number: number) => {
    const entered = { CheckNum: `${number}`, AmountPaid: 5, ContactName: 'Ann', StopNotes: `Dock ${number}` }
    return storeDelivery(stop, entered, { filePath: await fileOf(clerk, number), signed: [] })
  }
  return enter(clerk, 'delivery', store, { place: placeOf(stop) })
}

/** The entry's number is the id of the rate. */
const billedTime: Deed = async (clerk) => {
  const { billingTimer, startTimer, stopTimer } = await handsOf(clerk)
  await stopBilling(clerk)
  const store = async (number: number) => {
    billingTimer.jobRateID = number
    if (!(await startTimer())) return false
    await clerk.passes(20 * SECOND)
    // If the phone can't store the end, the timer runs on until it can.
    await stopTimer()
    return true
  }
  return enter(clerk, 'billed time', store)
}

/** Stops a timer that ran when the app started. */
export async function stopBilling(clerk: Pick<Clerk, 'passes' | 'hands'>): Promise<void> {
  const { billingTimer, stopTimer } = await handsOf(clerk)
  if (!billingTimer.startTimer) return
  void stopTimer()
  await clerk.passes(SECOND)
}

const ticket: Deed = async (clerk) => {
  const { openTicketPage } = await handsOf(clerk)
  return enter(clerk, 'ticket', async (number) => {
    const { page, exitTicket } = openTicketPage()
    page.ticketDetails = `Ticket ${number}: the screen is dark since this morning`
    page.driverContact = '417 555 0142'
    await exitTicket()
    return page.fault === undefined
  })
}

const mail: Deed = async (clerk) => {
  const { BY_EMAIL, queueForOfficer } = await handsOf(clerk)
  return enter(clerk, 'mail', async (number) => {
    const request = {
      type: BY_EMAIL,
      day: todayMidnight(),
      address: `office${number}@state.example`,
    } as const
    return (await queueForOfficer({ ...request, body: `Mail ${number}` })) === 'queued'
  })
}

const trailer: Deed = async (clerk) => {
  const { storeTrailer } = await handsOf(clerk)
  return enter(clerk, 'trailer', async (number) => (await storeTrailer(`Van ${number}`)) !== undefined)
}

/** The driver makes a location, and adds a stop there. */
const stop: Deed = async (clerk) => {
  const { changeStops, makeLocation, referenceLists } = await handsOf(clerk)
  const location = { commodityType: '1', position: { lat: 37.21, lon: -94.32 } }
  const { number: place } = await enter(clerk, 'location', async (number) => {
    const answer = await makeLocation({ name: `Pit ${number}`, ...location }, { quiet: true })
    return typeof answer === 'object'
  })
  const pit = referenceLists.activejobs.find(({ JobName }) => JobName === `Pit ${place}`)
  if (!pit || clerk.isAppDead()) return
  const added = [{ place: pit, stopTime: '13:00' }]
  return enter(clerk, 'stop', () => changeStops(todayMidnight(), { added }), { place })
}

const dutyNote: Deed = async (clerk) => {
  const { eLogData, openNote, readDay } = await handsOf(clerk)
  const day = eLogData.currentLogDate
  const hasEnded = ({ endTime }: { endTime: number }) => endTime < Date.now() - 5 * MINUTE
  const item = eLogData.items.findLast((item) => !item.reason && hasEnded(item))
  if (!item || day !== todayMidnight()) return
  return enter(clerk, 'note', async (number) => {
    const note = openNote(item)
    note.draft.reason = `Note ${number}`
    await note.saveReason()
    const isStored = (await readDay(day)).some(({ reason }) => reason?.includes(`Note ${number}`))
    // If the log couldn't take the note yet, it is tried again: the outcome isn't known.
    return isStored || undefined
  })
}

const PAST_DAYS = 13

/** The driver corrects the load of a past day, once for each day, and certifies the day again. */
const correctPastDay: Deed = async (clerk) => {
  const { certifyDay, checkElogLock, papersOf, openPastManifest, bringUpToDate } = await handsOf(clerk)
  const { isAllStored, removeLogSignOff } = await handsOf(clerk)
  const days = Array.from({ length: PAST_DAYS }, (_, back) => dayDelta(todayMidnight(), -1 - back))
  const place = clerk.random.oneOf(days)
  if (clerk.entries.some((entry) => entry.place === place)) return

  const declare = async (number: number) => {
    if (await checkElogLock(place)) await removeLogSignOff(place)
    const page = openPastManifest(place)
    page.fieldOf('document')['onUpdate:modelValue'](`Load ${number}`)
    await page.exit()
    if (papersOf(place).document !== `Load ${number}`) return false
    // Else he reads that the phone couldn't store it yet. It is tried again.
    return isAllStored() || undefined
  }
  await enter(clerk, 'load', declare, { place })

  const certify = async (number: number) => {
    await bringUpToDate(place)
    const signature = { filePath: await fileOf(clerk, number), sigJobContact: `Signer ${number}` }
    return (await certifyDay(place, signature)) === 'changed'
  }
  await enter(clerk, 'certified day', certify, { place })
}

export const PAPERWORK: Record<string, Deed> = {
  ...{ fuel, repair, inspection, photo, delivery, ticket, mail, trailer, stop },
  ...{ 'billed time': billedTime, note: dutyNote, 'load of a past day': correctPastDay },
}
export const DEEDS = Object.values(PAPERWORK)
