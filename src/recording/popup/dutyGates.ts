import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { configNumber, isConfigTrue, storeSettings } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { isPageOpen, pushPage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { signal } from '../../core/signal.ts'
import { translate } from '../../core/text/translate.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { mustWaitForLog } from '../../engine/motion/motionGate.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { lacksRequiredData } from '../required/requiredData.ts'
import { keepUpWithCert } from './certificationGates.ts'

/** The driver has to certify the day that the open log page now shows. */
export const certificationDue = signal()

/** Whether the driver may change his duty now. If not, he reads why, and the page opens where he puts that right. */
export async function mayChangeDuty(): Promise<boolean> {
  if (mustWaitForLog()) return false
  if (duty.currentDuty > SLEEPER) return true
  if (lacksRequiredData()) {
    await showMessage(
      'You cannot go On Duty until you provide the FMCSA required fields.',
      'MISSING DATA',
      'Ok',
    )
    void pushPage('missingdata')
    return false
  }
  const uncertified = await keepUpWithCert()
  if (uncertified === undefined) return true
  await askForCertification(uncertified)
  return false
}

async function askForCertification(day: number): Promise<void> {
  await setCurrentLogDate(day)
  const oldest = formatDate(dayDelta(todayMidnight(), -configNumber('DAYS_CERT_REQ')), 'MM/DD')
  // The translation tables have the sentence only with this example of a day.
  const message = translate('You must certify all logs prior to 07/02 to continue.').replace('07/02', oldest)
  await showMessage(message, 'CERTIFY LOG', 'Ok')
  if (isPageOpen('elogedit')) certificationDue.emit()
  else void pushPage('elogedit', { certify: true })
}

/** Once a day the driver confirms the truck that he is about to drive. If he says that it is wrong, the page opens where he changes it. */
export async function confirmTruck(): Promise<'right' | 'wrong' | 'not answered'> {
  const name = getAssetNameFromID(routeData.routeTractorID)
  const isAsked = configNumber('LAST_TIME_ASSET_VERIFIED') >= todayMidnight()
  if (!name || isAsked || !isConfigTrue('VERIFY_SELECTED_ASSET')) return 'right'

  const question = `${translate('Are you driving the asset named')} '${name}'`
  const { deed, truck } = ANSWERS[await confirmMessage(question, 'CONFIRM ASSET', ['Yes', 'No'])]
  void saveEldEdits(
    `Driver ${deed} driving asset named '${name}' ${formatDate(Date.now(), 'MM/DD/YYYY HH:mm')}`,
    {
      type: AUDIT_NOTE,
    },
  )
  if (truck !== 'not answered') void storeSettings({ LAST_TIME_ASSET_VERIFIED: todayMidnight() })
  if (truck === 'wrong') void pushPage(build.liteVer ? 'routedetails-lite' : 'routedetails')
  return truck
}

/** In the order of the dialog's answers: dismissed, Yes, No. */
const ANSWERS = [
  { deed: 'dismissed asset confirmation,', truck: 'not answered' },
  { deed: 'confirmed', truck: 'right' },
  { deed: 'confirmed NOT', truck: 'wrong' },
] as const
