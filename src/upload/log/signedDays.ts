import { driverHasPhone } from '../../config/officer.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { text } from '../../i18n/text.ts'

const SIGNED_DAY_CHANGED =
  'Your log of {0} has been changed since you certified it. Please check it and certify it again.'

/** Call when the server's copy has changed a day that the driver had certified. If he must certify it again, he is told why. */
export async function tellIfUnsigned(day: number): Promise<void> {
  if (await checkElogLock(day)) return
  void driverHasPhone().then(() =>
    showMessage(text(SIGNED_DAY_CHANGED, formatDate(day, 'MM/DD')), 'Missing Certifications', 'Ok'),
  )
}
