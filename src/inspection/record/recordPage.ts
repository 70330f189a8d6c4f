// What all pages have in common that make a record about a vehicle: pictures, the signature, and the ways out.
import { reactive } from 'vue'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { type FormPage, openForm } from '../../engine/motion/formPage.ts'
import { signVehicleRecord } from './vehicleSignature.ts'

type RecordPage<Form extends object, Field extends string> = Omit<FormPage<Form, Field>, 'save'> & {
  /** `signedAt` is 0 without a signature. */
  save(signedAt: number): Promise<boolean>
  /** The record's, to which pictures and signature belong. */
  time: number
  /** The name of who signs, as the page has it at that moment. */
  signer?: () => string
}

export function openRecordPage<Form extends object, Field extends string>(given: RecordPage<Form, Field>) {
  const { time, signer } = given
  const page = reactive({ signedAt: 0, numPics: 0 })

  const takePicture = () =>
    pushPage('camera', {
      itemIndex: -1,
      dVIRPic: true,
      picTime: time,
      pictureSaved: () => page.numPics++,
    })

  /** Whether it is signed. */
  async function sign(): Promise<boolean> {
    page.signedAt = (await signVehicleRecord(time, signer?.().trim())) ?? page.signedAt
    return page.signedAt > 0
  }

  return { ...openForm({ ...given, save: () => given.save(page.signedAt) }), page, takePicture, sign }
}
