import { getTruckLogData } from '../../elog/day/shownDay.ts'
import { checkDataForFMCSA } from '../../recording/required/requiredData.ts'
import { getUnassignedDrivingFromLocal } from '../../recording/unidentified/unidentifiedDriving.ts'

/** Call when a manifest's page has closed: log and missing data are looked at anew. */
export function closeManifest(): void {
  checkDataForFMCSA()
  void getTruckLogData()
  void getUnassignedDrivingFromLocal()
}
