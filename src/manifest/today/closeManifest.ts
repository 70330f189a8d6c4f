import { getTruckLogData } from '../../elog/day/shownDay.ts'
import { checkDataForFMCSA } from '../../recording/required/requiredData.ts'
import { getUnassignedDrivingFromLocal } from '../../recording/unidentified/unidentifiedDriving.ts'

/** What the app makes of the manifest, once its page is gone. */
export function closeManifest(): void {
  checkDataForFMCSA()
  void getTruckLogData()
  void getUnassignedDrivingFromLocal()
}
