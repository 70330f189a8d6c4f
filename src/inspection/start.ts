/*
 * Each inspection page fills in an `InspectionForm` of its own. `record/inspectionPage.ts` has the questions that both
 * ask before they store it. `saveInspection` stores the log's row and the workshop's record in one transaction
 * (`changeDay`'s `alongside`). An inspection for a certain duty of the log is opened with that `dutyRow`. The driver's
 * remarks stand only in the day's summary: `isEntryOf` tells which entry belongs to a row of the log. Fuel and repairs
 * are signed with `signVehicleRecord`, and emit `assetRecordStored` once they are stored.
 *
 * A record's page has its moment and place from `openRecordPage`. Put `draftGone` into the transaction that stores the record.
 *
 * Open `camera` with the time of the record that the photo belongs to (`timeOfRecord`), and with `dVIRPic` for a vehicle's
 * record. The photo's row is inserted after its files are written. They lie in `cache/tempfiles`: when that folder is
 * cleared, each file stays that a row of `picture` or `signature` names. A file is deleted only after its row.
 */

import { databaseKeepsFailing } from '../config/db.ts'
import type { Folder } from '../core/folder.ts'
import { holdsInMemory } from '../core/heldInMemory.ts'
import { deliveryStored } from '../jobs/delivery/deliveryRow.ts'
import { odometersQueue, vehicleRecordsQueue } from './assets/assetLogUpload.ts'
import { storeCutFilms, switchOffDashCam } from './dashcam/dashCam.ts'
import { makeRoom } from './dashcam/segments.ts'
import { prepareCamera } from './pictures/cameraAccess.ts'
import { photosQueue } from './pictures/pictureUpload.ts'
import { takeInspectedVehicle } from './record/saveInspection.ts'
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
    databaseKeepsFailing.on(() => void makeRoom())
    for (const signed of [deliveryStored, vehicleRecordSigned]) signed.on(() => void uploadSignature())
  },
  start: () => void storeCutFilms().then(() => makeRoom()),
  startWithDriver() {
    void prepareCamera()
    void takeInspectedVehicle()
  },
} satisfies Folder
