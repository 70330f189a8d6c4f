import { notBuilt } from '../core/notBuilt.ts'
import { beginRouteDay } from '../jobs/routeDays.ts'
import { updateManifestFromSummary } from '../manifest/missingDays.ts'
import { dayBegan } from '../recording/midnight.ts'

/** What a new log day means to the parts that keep something by days. */
export function followLogDays(): void {
  dayBegan.on(({ day }) => {
    void beginRouteDay(day)
    updateManifestFromSummary()
    notBuilt('saveGpsPtsToFile')
  })
}
