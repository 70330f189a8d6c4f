// What all pages for a vehicle's record have in common: its moment, photos, the signature, and the ways out.
import { reactive } from 'vue'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { HOUR } from '../../core/text/units.ts'
import { wholeSeconds } from '../../core/time/clock.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { type Attached, type FormPage, openForm } from '../../engine/motion/formPage.ts'
import { findPlace, type Moment, momentNow } from '../../location/moment.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { signVehicleRecord } from './vehicleSignature.ts'

/**
 * Photos and signature name the record by its `time`. `made`: when and where the driver began it. A record that he adds to a past day has
 * another time.
 */
export type RecordMade = Attached & { time: number; made: Moment }

type RecordPage<Form extends object, Field extends string> = Omit<
  FormPage<Form, Field>,
  'save' | 'attached'
> & {
  save(record: RecordMade, draftGone: Statement[]): Promise<boolean>
  /** The time of the record; if not given, the present. A form that has waited keeps the time at which it was begun. */
  time?: number
  /**
   * For a record of the present. Its page may have lain open over night: the driver's next tap begins the record anew, at
   * this time, without the photos and the signature of the day before.
   */
  beginsAnew?: (time: number) => void
  /** Whether the record keeps its moment all the same, as a purchase does that has its receipt. */
  keepsMoment?: (record: RecordMade) => boolean
  /** The signer's name in the form. It is read when the signature is given. */
  signer?: () => string
}

/** A meal or a wait for the mechanic is shorter: photos and signature stay. A night's rest is longer. */
const LONGEST_PAUSE = 4 * HOUR

export function openRecordPage<Form extends object, Field extends string>(given: RecordPage<Form, Field>) {
  const { time = Date.now(), beginsAnew, keepsMoment, signer } = given
  const page = reactive<RecordMade>({ time, signedAt: 0, numPics: 0, made: momentNow() })
  const ways = openForm({
    ...given,
    attached: page,
    save: (draftGone) => given.save(page, draftGone),
  })
  void findPlace(page.made)

  let touchedAt = ways.leftAt
  function touched(): void {
    if (beginsAnew && timeSince(touchedAt) > LONGEST_PAUSE && !keepsMoment?.(page)) beginAnew()
    touchedAt = Date.now()
  }

  function beginAnew(): void {
    const time = wholeSeconds(Date.now())
    Object.assign(page, { time, signedAt: 0, numPics: 0, made: momentNow() })
    void findPlace(page.made)
    beginsAnew?.(time)
  }

  /** The phone may end the app while the camera is open. */
  async function takePicture(): Promise<void> {
    await ways.keep()
    await pushPage('camera', {
      dVIRPic: true,
      timeOfRecord: () => page.time,
      pictureSaved() {
        page.numPics++
        void ways.keep()
      },
    })
  }

  async function sign(): Promise<boolean> {
    page.signedAt = (await signVehicleRecord(() => page.time, signer?.().trim())) ?? page.signedAt
    void ways.keep()
    return page.signedAt > 0
  }

  return {
    ...ways,
    page,
    /** To be called with each tap of the driver's. */
    touched,
    beginAnew,
    takePicture,
    sign,
  }
}
