// What all pages for a vehicle's record have in common: its moment, photos, the signature, and the ways out.
import { reactive } from 'vue'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { HOUR } from '../../core/text/units.ts'
import { wholeSeconds } from '../../core/time/clock.ts'
import { dateAndTime } from '../../core/time/dateTexts.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { type Attached, type FormPage, openForm } from '../../engine/motion/formPage.ts'
import { whyNotNow } from '../../engine/motion/motionGate.ts'
import { text } from '../../i18n/text.ts'
import { findPlace, type Moment, momentNow } from '../../location/moment.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { signVehicleRecord } from './vehicleSignature.ts'

/**
 * Photos and signature name the record by its `time`. `made`: when and where the driver began it. A record that he adds to a past day has
 * another time.
 */
type RecordMade = Attached & { time: number; made: Moment }

/** `draftGone` belongs into the transaction that stores the record. */
export type RecordToStore = RecordMade & { draftGone: Statement[] }

type RecordPage<Form extends object, Field extends string> = Omit<
  FormPage<Form, Field>,
  'save' | 'attached'
> & {
  save(record: RecordToStore): Promise<boolean>
  /** The time of the record; if not given, the present. A form that has waited keeps the time at which it was begun. */
  time?: number
  /**
   * For a record of the present: empties the form. The page may have lain open for hours. Its record begins with the driver's first entry, and
   * doesn't get the photos and the signature of one that he has given up.
   */
  beginsAnew?: (record: RecordMade) => void
  /** The signer's name in the form. It is read when the signature is given. */
  signer?: () => string
}

/** After so long a pause, the driver is asked whether he goes on with what he has written. */
const LONGEST_PAUSE = HOUR
const GOES_ON = 'You have begun this record, and not saved it: {0}. Do you want to finish it?'

export function openRecordPage<Form extends object, Field extends string>(given: RecordPage<Form, Field>) {
  const { time = wholeSeconds(Date.now()), beginsAnew, signer } = given
  const page = reactive<RecordMade>({ time, signedAt: 0, numPics: 0, made: momentNow() })
  const ways = openForm({
    ...given,
    attached: page,
    save: (draftGone) => given.save({ ...page, draftGone }),
  })
  void findPlace(page.made)

  let touchedAt = page.made.at
  /** While he is asked: whether he gives up what he has begun. */
  let isGivenUp: Promise<boolean> | undefined
  touched()

  function touched(): void {
    // On the way he taps what the app asks him, and writes nothing here. What is being saved is finished.
    if (!beginsAnew || ways.ways.isSaving || whyNotNow('truck moves')) return
    const pause = timeSince(touchedAt)
    touchedAt = Date.now()
    if (!ways.isWritten()) beginAnew()
    else if (pause >= LONGEST_PAUSE) isGivenUp ??= askWhetherGivenUp()
  }

  async function askWhetherGivenUp(): Promise<boolean> {
    const question = text(GOES_ON, dateAndTime(page.made.at))
    const answer = await confirmMessage(question, 'NOT SAVED', ['Keep writing', 'Discard'])
    isGivenUp = undefined
    if (answer === 2) beginAnew()
    return answer === 2
  }

  function beginAnew(): void {
    Object.assign(page, { time: wholeSeconds(Date.now()), signedAt: 0, numPics: 0, made: momentNow() })
    void findPlace(page.made)
    beginsAnew?.(page)
    ways.stored()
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
    async exit() {
      if (!(await isGivenUp)) await ways.exit()
    },
    async leave() {
      await isGivenUp
      await ways.leave()
    },
    page,
    /** To be called with each tap of the driver's. */
    touched,
    takePicture,
    sign,
  }
}
