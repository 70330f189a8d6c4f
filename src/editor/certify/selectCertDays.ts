/*
 * Certifies several log days with one signature. The page state holds the chosen days;
 * `certifySelectedDays` reduces them to days that are still open, asks two questions and hands
 * over to `signAndCertify`. There the driver signs once, and the days follow one by one, each with
 * its own picture and time. A refused day doesn't stop the others, but a picture that can't be
 * written does. At the end the uploads start and the list of open days is renewed.
 */
import { reactive } from 'vue'
import { fromBase64 } from '../../core/bytes/bytes.ts'
import { oneAtATime } from '../../core/screen/oneAtATime.ts'
import { popPage } from '../../core/screen/pages/pageStack.ts'
import { modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { modalShowMessage } from '../../core/screen/prompts/prompt.ts'
import { TEMP_FILES } from '../../core/screen/tempFiles.ts'
import { missingCerts } from '../../elog/day/missingCerts.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { text } from '../../i18n/text.ts'
import { uploadSignature } from '../../inspection/signature/signatureUpload.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { signMultipleLogs } from '../../recording/popup/certificationGates.ts'
import { lte } from '../../records/carrier/lte.ts'
import { certification } from '../../records/log/certification.ts'
import { agreesTo, tellRefusal, type Uncertified } from './certify.ts'
import { bringUpToDate, certifyDay, STATEMENT } from './certifyDay.ts'

export function openCertDays() {
  const page = reactive({ chosen: [] as number[], isBusy: false })
  void missingCerts()

  const certifySelectedDays = oneAtATime(page)(async ({ all = false } = {}) => {
    if (mustWait()) return
    if (all) page.chosen = [...certification.certDayList]
    // Goes through the list of open days, not the choice: a day that has left the list since it
    // was chosen drops out, and the days keep the list's order.
    const days = certification.certDayList.filter((day) => page.chosen.includes(day))
    if (days.length === 0) await showMessage('Nothing was selected', 'NOTHING TO CERTIFY', 'Ok')
    else if (await isAgreed()) await signAndCertify(days)
  })

  // Does nothing while the days are being certified, so the page stays until the run has ended.
  const leavePage = () => void (page.isBusy || popPage())

  return { page, certifySelectedDays, leavePage }
}

async function isAgreed(): Promise<boolean> {
  const many = await modalShowMessage({
    title: 'Certifying Multiple Logs',
    msg: 'Certifying Multiple logs can take 5 - 10 minutes in some cases. Would you like to continue?',
    buttons: ['Yes', 'Cancel'],
  })
  // The statement is put to him only after 'Yes', and both answers are needed.
  return many.button === 1 && agreesTo(STATEMENT)
}

async function signAndCertify(days: number[]): Promise<void> {
  const startedAt = Date.now()
  const dataURL = await signMultipleLogs()
  // Without a signature nothing has been written for any day, so there is nothing to upload or to
  // tell.
  if (!dataURL) return

  let refusal: Uncertified | undefined = 'failed'
  try {
    refusal = await certifyDays(days, startedAt, dataURL)
  } finally {
    // In `finally`, because days certified before an error stay certified: their signatures must
    // still go out, the list must drop them, and the progress notice must close.
    void uploadSignature()
    await missingCerts()
    modalHideTry()
  }
  // Told after the progress notice has been hidden, and once for the whole run.
  if (refusal) await tellRefusal(refusal)
}

/** Certifies the days one after the other. Answers why a day was refused: it stays in the list. */
async function certifyDays(
  days: number[],
  startedAt: number,
  dataURL: string,
): Promise<Uncertified | undefined> {
  // Keeps the latest refusal only. If day 2 is refused and day 3 succeeds, the driver still hears
  // of day 2's.
  let refusal: Uncertified | undefined
  for (const [index, day] of days.entries()) {
    modalShowTry(text('Certifying Selected Logs . . . {0} of {1}', index + 1, days.length))
    // The index keeps the names apart: a start at 1000 gives 1000.png, 1001.png and 1002.png for
    // three days. Each upload may then delete its own file without taking another day's picture.
    const filePath = await saveASignature(startedAt + index, dataURL)
    // The phone is full: it wouldn't take the next day's picture either.
    if (!filePath) return 'failed'
    await bringUpToDate(day)
    // One millisecond apart, as the carrier recognizes a signature by its time.
    const signedAt = Date.now() + index
    const outcome = await certifyDay(day, { filePath, sigJobContact: lte.driverName, signedAt })
    // A day that turns out to be locked already needs nothing more, so it isn't reported.
    if (outcome !== 'changed' && outcome !== 'locked') refusal = outcome
  }
  return refusal
}

/** Each day gets a copy of the picture, which is deleted once the carrier has that day's signature. */
async function saveASignature(number: number, dataURL: string): Promise<FilePath | undefined> {
  const filePath: FilePath = `${TEMP_FILES}/${number}.png`
  // The picture's bytes follow the comma of the data URL: of 'data:image/png;base64,AAAA' only
  // 'AAAA' is decoded.
  const written = await phone.files.write(filePath, fromBase64(dataURL.slice(dataURL.indexOf(',') + 1)))
  return written.ok ? filePath : undefined
}
