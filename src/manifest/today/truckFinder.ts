import { reactive } from 'vue'
import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { readDay } from '../../elog/changeDay.ts'
import { text } from '../../i18n/text.ts'
import { findTrucksNearby, type TruckNearby, trucksNearby } from '../../link_wifi_ble/nearbyTrucks.ts'
import { routeData } from '../../records/route/routeData.ts'

const { after, every, cancel } = ownTimers()

const REFRESH = 'trucks nearby'
const END = 'end of the search'

/** The driver has said that he isn't in these. */
const refused = record(() => ({ trucks: [] as number[] }))

/** Offers the carrier's trucks near the phone while the manifest is open. `take` gets the one that the driver wants. */
export function openTruckFinder(take: (truckID: number) => void) {
  const page = reactive({
    trucksFound: [] as TruckNearby[],
    /** The driver hasn't asked for this search: he isn't told if it finds nothing. */
    findInBackground: false,
    truckSearchResult: '',
  })
  let question: RaisedPrompt | undefined
  let leftToday: (number | null)[] = []

  function findTrucks({ inBackground = false } = {}): void {
    const seconds = inBackground ? 5 : 10
    Object.assign(page, {
      findInBackground: inBackground,
      truckSearchResult: `Looking for a ${getVehicleType()} . . .`,
    })
    void findTrucksNearby(seconds)
    void readDay(todayMidnight()).then((rows) => {
      leftToday = rows.map(({ assetid }) => assetid)
    })
    every(REFRESH, SECOND, show)
    after(END, seconds * SECOND, end)
  }

  function show(): void {
    page.trucksFound = trucksNearby()
  }

  function end(): void {
    cancel(REFRESH)
    show()
    page.truckSearchResult = page.trucksFound.length > 0 ? '' : `No ${getVehicleType()} Found`
    const [only, ...others] = page.trucksFound
    if (!only || others.length > 0 || only.truckID === routeData.routeTractorID) return
    // The only truck near may be the one that the driver has just left for his new one, or his neighbour's. It isn't offered by itself; if he
    // wants it, it stands in the list.
    if (!page.findInBackground || ![...leftToday, ...refused.trucks].includes(only.truckID)) void offer(only)
  }

  async function offer({ truckID, truckName }: TruckNearby): Promise<void> {
    const vehicle = text(getVehicleType())
    question = raisePrompt({
      title: text('ASSIGN {0}', vehicle.toUpperCase()),
      msg: text('We found {0} {1} nearby. Would you like to assign this {0}?', vehicle, truckName),
      buttons: ['Yes', 'No'],
    })
    const { button } = await question.answer
    question = undefined
    if (button === 1) selectFoundTruck(truckID)
    if (button !== 2) return
    refused.trucks.push(truckID)
    forget()
  }

  function selectFoundTruck(truckID: number): void {
    stop()
    forget()
    take(truckID)
  }

  const forget = () => Object.assign(page, { trucksFound: [] })

  function stop(): void {
    cancel(REFRESH)
    cancel(END)
    page.truckSearchResult = ''
    question?.withdraw()
  }

  return { page, findTrucks, selectFoundTruck, stop }
}
