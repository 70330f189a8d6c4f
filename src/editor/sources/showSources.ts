import { setConfigSettingsStr } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { jobList } from '../../records/route/jobList.ts'
import { showPanel } from '../panels.ts'
import SourceList from './SourceList.vue'
import { openSourceList } from './sourceList.ts'

/** Opens the list of the day's commodity sources. The driver switches the agriculture exemption on first. */
export async function goToCommoditySourceList(): Promise<void> {
  if (mustWait()) return
  jobList.enterCommodityList = Date.now()
  if (build.agriculture) await setConfigSettingsStr('SHORT_HAUL_150_AG_EXCEPTION', 1)
  await showSourceList()
}

/** Opens the list of the shown day's commodity sources, or of its reporting locations. */
export async function showSourceList(): Promise<void> {
  const list = openSourceList()
  await showPanel({ view: SourceList, props: { list }, close: list.leaveCommodityList })
}
