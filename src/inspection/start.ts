import type { Folder } from '../core/folder.ts'
import { holdsInMemory } from '../core/heldInMemory.ts'
import { deliveryStored } from '../jobs/delivery/deliveryRow.ts'
import { switchOffDashCam } from './dashcam/dashCam.ts'
import { removeOldVideoFiles } from './dashcam/segments.ts'
import { prepareCamera } from './pictures/cameraAccess.ts'
import { vehicleRecordSigned } from './record/vehicleSignature.ts'
import { uploadSignature } from './signature/signatureUpload.ts'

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
  listen() {
    holdsInMemory(switchOffDashCam)
    for (const signed of [deliveryStored, vehicleRecordSigned]) signed.on(() => void uploadSignature())
  },
  start: () => void removeOldVideoFiles(),
  startWithDriver: () => void prepareCamera(),
} satisfies Folder
