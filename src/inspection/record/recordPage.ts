// What all pages for a vehicle's record have in common: its moment, photos, the signature, and the ways out.
import { reactive } from 'vue'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { HOUR } from '../../core/text/units.ts'
import { wholeSeconds } from '../../core/time/clock.ts'
import { dateAndTime } from '../../core/time/dateTexts.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { type Attached, type FormPage, openForm } from '../../engine/motion/formPage.ts'
import { text } from '../../i18n/text.ts'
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
  /** Asked when his entries come back after an hour: by now he may write about something else. {0} is when he began. */
  goesOn?: string
  /** The signer's name in the form. It is read when the signature is given. */
  signer?: () => string
}

/** A meal or a wait for the mechanic is shorter: photos and signature stay. A night's rest is longer. */
const LONGEST_PAUSE = 4 * HOUR

export function openRecordPage<Form extends object, Field extends string>(given: RecordPage<Form, Field>) {
  const { time = Date.now(), beginsAnew, keepsMoment, goesOn, signer } = given
  const empty = { ...given.form }
  const page = reactive<RecordMade>({ time, signedAt: 0, numPics: 0, made: momentNow() })
  const ways = openForm({
    ...given,
    attached: page,
    save: (draftGone) => given.save(page, draftGone),
  })
  void findPlace(page.made)

  /** If the driver is asked, his answer tells whether the record keeps its moment, and not how long he was away. */
  let isAsked = false
  if (goesOn && timeSince(page.made.at) > HOUR) void askWhetherItGoesOn(goesOn)

  async function askWhetherItGoesOn(asked: string): Promise<void> {
    isAsked = true
    const question = text(asked, dateAndTime(page.made.at))
    if ((await confirmMessage(question, 'NOT SAVED', ['Keep writing', 'Discard'])) !== 2) return
    isAsked = false
    Object.assign(given.form, empty)
    beginAnew()
  }

  let touchedAt = ways.leftAt
  function touched(): void {
    const isOver = timeSince(touchedAt) > LONGEST_PAUSE && !isAsked
    if (beginsAnew && isOver && !keepsMoment?.(page)) beginAnew()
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
    takePicture,
    sign,
  }
}
