// What all pages have in common that make a record about a vehicle: pictures, the signature, and the ways out.
import { reactive } from 'vue'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { type FormPage, openForm } from '../../engine/motion/formPage.ts'
import { routeData } from '../../records/route/routeData.ts'
import { signVehicleRecord } from './vehicleSignature.ts'

type RecordPage<Form extends object, Field extends string> = FormPage<Form, Field> & {
  /** The record's, to which pictures and signature belong. */
  time: number
  /** The name of who signs, as the page has it at that moment. */
  signer?: () => string
}

export function openRecordPage<Form extends object, Field extends string>(given: RecordPage<Form, Field>) {
  const { time, signer } = given
  const page = reactive({ signatureAdded: false, numPics: 0 })
  Object.assign(routeData, { sigPicTime: 0, PictureID: '' })

  const takePicture = () =>
    pushPage('camera', {
      itemIndex: -1,
      dVIRPic: true,
      picTime: time,
      pictureSaved: () => page.numPics++,
    })

  /** Whether it is signed. */
  async function sign(): Promise<boolean> {
    if (await signVehicleRecord(time, signer?.().trim())) page.signatureAdded = true
    return page.signatureAdded
  }

  return { ...openForm(given), page, takePicture, sign }
}
