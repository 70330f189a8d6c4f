import { notBuilt } from '../../core/notBuilt.ts'

/** The panel with the day's commodity sources or reporting locations. */
export async function goToCommoditySourceList(): Promise<void> {
  notBuilt('goToCommoditySourceList')
}
