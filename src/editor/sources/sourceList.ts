import { notBuilt } from '../../core/notBuilt.ts'

/** The panel with the day's commodity sources, once the agriculture exemption is switched on. */
export async function goToCommoditySourceList(): Promise<void> {
  notBuilt('goToCommoditySourceList')
}

/** The panel itself, with the shown day's commodity sources or reporting locations. */
export async function showSourceList(): Promise<void> {
  notBuilt('flipCommoditySourceList')
}
