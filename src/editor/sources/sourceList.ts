import { computed, reactive } from 'vue'
import { build } from '../../core/build.ts'
import { modalDisplay, modalHideTry } from '../../core/screen/prompts/busy.ts'
import { MINUTE } from '../../core/text/units.ts'
import { getViolations } from '../../hos/violations.ts'
import { replayDay } from '../../jobs/times/replay.ts'
import { getCurrentGpsPos } from '../../location/tracker.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { type RouteItem, sourcesOf } from '../../records/route/jobList.ts'
import { type ShortHaulOption, setShortHaulOption } from '../exemptions/airMiles.ts'
import { removeFromDay } from './daySources.ts'

export type DaySourceList = ReturnType<typeof openSourceList>

/** The list of the shown day's commodity sources or reporting locations, with the choice of a short-haul option. */
export function openSourceList() {
  const { currentLogDate: day, logIsSigned: isLocked } = eLogData
  const hasSources = () => sourcesOf(day).length > 0
  /** `option`: undefined until the driver chooses one. Then the day keeps its own. */
  const chosen = reactive({ option: undefined as ShortHaulOption | undefined })
  const shortHaulOption = computed({
    get: () => chosen.option ?? eLogData.found70,
    set(option: ShortHaulOption) {
      chosen.option = option
    },
  })

  /**
   * Without a location there is nothing to measure the radius from, so the day loses its short-haul option with the last one. What the
   * driver has chosen here is dropped, too: otherwise it would be stored when the list closes.
   */
  async function remove(source: RouteItem): Promise<void> {
    await removeFromDay(source)
    if (!hasSources()) chosen.option = undefined
  }

  /** In the waste edition the driver can't choose: a day with a location and no option gets the rule for a driver without a CDL. */
  const optionToStore = (): ShortHaulOption | undefined =>
    build.waste && eLogData.found70 === -1 && hasSources() ? 1 : chosen.option

  async function leaveCommodityList(): Promise<void> {
    if (isLocked) return
    const option = optionToStore()
    if (option === undefined || (await setShortHaulOption(day, option))) void calculate(day)
  }

  return { day, isLocked, shortHaulOption, remove, leaveCommodityList }
}

async function calculate(day: number): Promise<void> {
  void getCurrentGpsPos()
  modalDisplay('Calculating . . .', MINUTE)
  const judged = replayDay(day).then(() => getViolations(day, { force: true }))
  await judged.finally(modalHideTry)
}
