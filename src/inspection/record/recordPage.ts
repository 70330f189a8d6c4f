// What all pages for a vehicle's record have in common: photos, the signature, and the ways out.
import { reactive } from 'vue'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { HOUR } from '../../core/text/units.ts'
import { wholeSeconds } from '../../core/time/clock.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { type FormPage, openForm } from '../../engine/motion/formPage.ts'
import { signVehicleRecord } from './vehicleSignature.ts'

/** An unfinished record that nobody has touched for so long is over. What the driver writes then is the next one. */
export const GOES_ON_WITHIN = HOUR

/** Photos and signature of a record. Both name the record by its `time`. `signedAt` is 0 without a signature. */
export type Attached = { time: number; signedAt: number; numPics: number }

type RecordPage<Form extends object, Field extends string> = Omit<FormPage<Form, Field>, 'save'> & {
  save(attached: Attached): Promise<boolean>
  /** The time of the record. A form that has waited in a moving truck keeps the time at which it was begun. */
  time: number
  /**
   * For a record of the present. Its page may have lain open over night: the driver's next tap begins the record anew, at
   * this time, without the photos and the signature of the day before.
   */
  beginsAnew?: (time: number) => void
  /** The signer's name in the form. It is read when the signature is given. */
  signer?: () => string
}

export function openRecordPage<Form extends object, Field extends string>(given: RecordPage<Form, Field>) {
  const { time, beginsAnew, signer, entries } = given
  const form: Form & { attached?: Attached } = given.form
  const ways = openForm({
    ...given,
    form,
    // If no entry waits for the driver, photos and signature don't wait either.
    entries: entries?.length ? [...entries, 'attached'] : entries,
    save: () => given.save(page),
  })
  const page = reactive({ time, signedAt: 0, numPics: 0, ...form.attached })

  let touchedAt = Date.now()
  function touched(): void {
    if (beginsAnew && timeSince(touchedAt) > GOES_ON_WITHIN) {
      Object.assign(page, { time: wholeSeconds(Date.now()), signedAt: 0, numPics: 0 })
      beginsAnew(page.time)
    }
    touchedAt = Date.now()
  }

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

  /** True if the record is signed now. */
  async function sign(): Promise<boolean> {
    page.signedAt = (await signVehicleRecord(page.time, signer?.().trim())) ?? page.signedAt
    if (page.signedAt) form.attached = page
    return page.signedAt > 0
  }

  return {
    ...ways,
    page,
    /** To be called with each tap of the driver's. */
    touched,
    takePicture,
    sign,
  }
}
