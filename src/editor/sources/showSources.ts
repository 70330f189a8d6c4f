import { setConfigSettingsStr } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { jobList } from '../../records/route/jobList.ts'
import { showPanel } from '../panels.ts'
import SourceList from './SourceList.vue'
import { openSourceList } from './sourceList.ts'

/** The panel with the day's commodity sources, once the agriculture exemption is switched on. */
export async function goToCommoditySourceList(): Promise<void> {
  if (mustWait()) return
  jobList.enterCommodityList = Date.now()
  if (build.agriculture) await setConfigSettingsStr('SHORT_HAUL_150_AG_EXCEPTION', 1)
  await showSourceList()
}

/** The panel itself, with the shown day's commodity sources or reporting locations. */
export async function showSourceList(): Promise<void> {
  const list = openSourceList()
  await showPanel({ view: SourceList, props: { list }, close: list.leaveCommodityList })
}
