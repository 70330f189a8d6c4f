// What all pages for a vehicle's record have in common: photos, the signature, and the ways out.
import { reactive } from 'vue'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { HOUR } from '../../core/text/units.ts'
import { wholeSeconds } from '../../core/time/clock.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { type FormPage, openForm } from '../../engine/motion/formPage.ts'
import { signVehicleRecord } from './vehicleSignature.ts'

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
  /** With a photo or a signature the record keeps its time all the same, as a purchase does that has its receipt. */
  staysWithPhoto?: boolean
  /** The signer's name in the form. It is read when the signature is given. */
  signer?: () => string
}

/** A meal or a wait for the mechanic is shorter: photos and signature stay. A night's rest is longer. */
const LONGEST_PAUSE = 4 * HOUR

export function openRecordPage<Form extends object, Field extends string>(given: RecordPage<Form, Field>) {
  const { time, beginsAnew, staysWithPhoto, signer, entries } = given
  const form: Form & { attached?: Attached } = given.form
  const ways = openForm({
    ...given,
    form,
    // If no entry waits for the driver, photos and signature don't wait either.
    entries: entries?.length ? [...entries, 'attached'] : entries,
    async save() {
      const isStored = await given.save(page)
      // A form that outlives its page, as that of the fuel, begins the next record without them.
      if (isStored) delete form.attached
      return isStored
    },
  })
  const page = reactive({ time, signedAt: 0, numPics: 0, ...form.attached })

  let touchedAt = Date.now()
  function touched(): void {
    const stays = staysWithPhoto && (page.numPics > 0 || page.signedAt > 0)
    if (beginsAnew && !stays && timeSince(touchedAt) > LONGEST_PAUSE) {
      Object.assign(page, { time: wholeSeconds(Date.now()), signedAt: 0, numPics: 0 })
      beginsAnew(page.time)
    }
    touchedAt = Date.now()
  }

  const takePicture = () =>
    pushPage('camera', {
      dVIRPic: true,
      timeOfRecord: () => page.time,
      pictureSaved() {
        page.numPics++
        form.attached = page
      },
    })

  async function sign(): Promise<boolean> {
    page.signedAt = (await signVehicleRecord(() => page.time, signer?.().trim())) ?? page.signedAt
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
