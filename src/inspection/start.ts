/*
 * A page fills in an `InspectionForm` of its own; `record/inspectionPage.ts` asks what both pages ask before
 * they store it, and `saveInspection` lays log row and workshop record in one transaction (`changeDay`'s
 * `alongside`). Whoever opens an inspection for a duty of the log hands over that `dutyRow`. What the driver
 * wrote stands in the day's summary only: `isEntryOf` tells which entry belongs to a row of the log. Fuel and
 * repairs are signed with `signVehicleRecord`, and tell of a stored row with `assetRecordStored`.
 *
 * Open `camera` with the time of the record that the photo belongs to (`picTime`), and `dVIRPic` for a
 * vehicle's. Its row is inserted once, after its files are written, and `cache/tempfiles` keeps them: whoever
 * clears that folder leaves each file that a row of `picture` or `signature` names. A file goes when its row
 * has really gone.
 */

import type { Folder } from '../core/folder.ts'
import { holdsInMemory } from '../core/heldInMemory.ts'
import { deliveryStored } from '../jobs/delivery/deliveryRow.ts'
import { odometersQueue, vehicleRecordsQueue } from './assets/assetLogUpload.ts'
import { switchOffDashCam } from './dashcam/dashCam.ts'
import { removeOldVideoFiles } from './dashcam/segments.ts'
import { prepareCamera } from './pictures/cameraAccess.ts'
import { photosQueue } from './pictures/pictureUpload.ts'
import { vehicleRecordSigned } from './record/vehicleSignature.ts'
import { signaturesQueue, uploadSignature } from './signature/signatureUpload.ts'

export default {
  pages: {
    camera: () => import('./pictures/CameraPage.vue'),
    newasset: () => import('./assets/NewAssetPage.vue'),
    signature: () => import('./signature/SignaturePage.vue'),
    inspection: () => import('./us/UsInspectionPage.vue'),
    inspectionca: () => import('./canadian/CanadianInspectionPage.vue'),
    ica_items: () => import('./canadian/DefectListPage.vue'),
    assets: () => import('./fuel/FuelStopPage.vue'),
    fieldmaint: () => import('./maintenance/FieldResolutionPage.vue'),
    fieldmaint2: () => import('./maintenance/FieldMaintenancePage.vue'),
    dashcam: () => import('./dashcam/RecordingsPage.vue'),
    dashcamarchive: () => import('./dashcam/ArchivePage.vue'),
    dashcamsettings: () => import('./dashcam/DashCamSettingsPage.vue'),
  },
  queues: [photosQueue, signaturesQueue, vehicleRecordsQueue, odometersQueue],
  listen() {
    holdsInMemory(switchOffDashCam)
    for (const signed of [deliveryStored, vehicleRecordSigned]) signed.on(() => void uploadSignature())
  },
  start: () => void removeOldVideoFiles(),
  startWithDriver: () => void prepareCamera(),
} satisfies Folder
