import { configNumber, storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { popPage, pushPage } from '../../core/screen/pages/pageStack.ts'
import { modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { getHomeTimeZone, setHomeTimeZone, todayMidnight } from '../../core/time/clock.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { doubtLogs } from '../../elog/joinedLog.ts'
import { dropSentDays } from '../../elog/wholeDays.ts'
import { text } from '../../i18n/text.ts'
import { pending } from '../../platform/pending.ts'
import { phone } from '../../platform/phone.ts'
import { type HomeTimeZone, timeZoneOf } from '../../records/app/timezoneList.ts'
import { hasStrayDays, putInOrder } from '../../upload/log/logDays.ts'
import { sendWaitingDays } from '../kept/sendWaitingDays.ts'

const ARIZONA_HOURS_WEST = 7

/** Asks the driver for his home terminal's time zone. Undefined if he goes back. */
export async function selectYourTimeZone(): Promise<HomeTimeZone | undefined> {
  const { promise: chosen, settle: choose } = pending<HomeTimeZone | undefined>()
  await pushPage('hometimezone', { choose })
  modalHideTry()
  const zone = await chosen
  if (zone?.noDst && getHomeTimeZone() !== ARIZONA_HOURS_WEST) await explainArizona()
  modalShowTry()
  await popPage()
  return zone
}

/** From now on the log's days begin at midnight of this time zone. */
export async function useSelectedTimeZone(zone: HomeTimeZone): Promise<void> {
  setHomeTimeZone(zone.standardOffset, zone.noDst)
  // His days tell it, and not the phone's last zone: another driver may have chosen that since.
  if (await hasStrayDays(getPeopleID())) await leaveLastZone()
  await storeSettings({
    HOME_TIMEZONE: zone.tzSetting,
    LAST_HOME_TIMEZONE: zone.tzSetting,
    AZ_TIME_ZONE: Number(zone.noDst),
    ACTUAL_TIME_ZONE_ON_LOGIN: zone.ID,
  })
  setHomeTimeZone(zone.standardOffset, zone.noDst)
  // Unsent rows are moved into the days of the new zone, so that the driver isn't asked about hours that his log has.
  await putInOrder(getPeopleID())
  await setCurrentLogDate(todayMidnight())
}

/** Sends the days of the last time zone and deletes them. The server gives them back with the new zone's midnights. */
async function leaveLastZone(): Promise<void> {
  // Waiting days must be sent with the midnights that they were written with. After a sign-out that zone isn't set any more.
  const last = timeZoneOf(configNumber('LAST_HOME_TIMEZONE'))
  if (last) setHomeTimeZone(last.standardOffset, last.noDst)
  await sendWaitingDays('Home time zone')
  const dropped = await dropSentDays()
  deviceLog(`Log days of the last home time zone: ${dropped}`)
  if (dropped === 'changed') await doubtLogs([getPeopleID()])
}

const FIRST_LINE =
  'To use the Arizona Time Zone you must turn off the automatic timezone selection and choose the Phoenix Time Zone or Mountain Standard Time (GMT-7).'
const LAST_LINE =
  'If you have trouble with this then select the time zone where you currently are and contact support for help.'

const stepsOn = (system: string, option: string, zone: string) =>
  [
    `\n${text('To do this go to the {0} device settings and do the following:', system)}`,
    '',
    ' Settings',
    ' General',
    ' Date & Time',
    ` Disable "${option}"`,
    ` Select ${zone}`,
  ].join('\n')

async function explainArizona(): Promise<void> {
  const { platform } = await phone.device.details()
  const steps = platform.startsWith('iP')
    ? stepsOn('iOS', 'Set Automatically', 'Phoenix Time Zone')
    : stepsOn('Android', 'Automatic time zone', 'Phoenix Time Zone or Mountain Standard Time (GMT-7)')
  await showMessage(`${text(FIRST_LINE)}\n${steps}\n\n${text(LAST_LINE)}`, 'Arizona Time Zone', 'OK')
}
