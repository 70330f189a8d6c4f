// What all pages have in common that make a record about a vehicle: pictures, the signature, and the ways out.
import { reactive } from 'vue'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { type FormPage, openForm } from '../../engine/motion/formPage.ts'
import { signVehicleRecord } from './vehicleSignature.ts'

/** What hangs on a record: each picture and the signature bear its time. `signedAt` is 0 without a signature. */
export type Attached = { time: number; signedAt: number; numPics: number }

type RecordPage<Form extends object, Field extends string> = Omit<FormPage<Form, Field>, 'save'> & {
  save(attached: Attached): Promise<boolean>
  /** The record's. One whose form has waited keeps that of its first page. */
  time: number
  /** The name of who signs, as the page has it at that moment. */
  signer?: () => string
}

export function openRecordPage<Form extends object, Field extends string>(given: RecordPage<Form, Field>) {
  const { time, signer, entries } = given
  const form: Form & { attached?: Attached } = given.form
  const ways = openForm({
    ...given,
    form,
    // Where no entry waits, they have nothing to wait with.
    entries: entries?.length ? [...entries, 'attached'] : entries,
    save: () => given.save(page),
  })
  const page = reactive({ time, signedAt: 0, numPics: 0, ...form.attached })

  const takePicture = () =>
    pushPage('camera', {
      itemIndex: -1,
      dVIRPic: true,
      picTime: page.time,
      pictureSaved() {
        page.numPics++
        form.attached = page
      },
    })

  /** Whether it is signed. */
  async function sign(): Promise<boolean> {
    page.signedAt = (await signVehicleRecord(page.time, signer?.().trim())) ?? page.signedAt
    if (page.signedAt) form.attached = page
    return page.signedAt > 0
  }

  return { ...ways, page, takePicture, sign }
}
