import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { deliveryStored } from '../jobs/work/delivery/deliveryRow.ts'

export default {
  pages: {
    signature: () => import('./signature/SignaturePage.vue'),
    inspection: () => import('./us/UsInspectionPage.vue'),
  },
  listen: () => void deliveryStored.on(() => notBuilt('uploadSignature')),
} satisfies Folder
