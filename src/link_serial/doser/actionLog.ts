// What was done with the doser, and where: a file a day, which goes to the doser's maker after each dose.
import { getPeopleID } from '../../config/signIn.ts'
import { SEND_LOG_TO_SERVER } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { randomString } from '../../core/text/texts.ts'
import { SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { deviceDetails } from '../../server/deviceDetails.ts'
import { getAccessoryLogAPI } from '../../server/hosts/addresses.ts'
import { exchange } from '../../server/request.ts'
import { doser, quor } from './quor.ts'

const FOLDER = 'storage/quorbackup'
const fileOf = (date: string) => `quor-actionlog-${date}.txt`

/**
 * Adds a line to the file of the day. The clock is read once, so that the file's name and the time
 * in the line agree even at midnight.
 */
export async function saveToActionLog(text: string): Promise<void> {
  // Comes first, as the line below takes its position from `quor`.
  getLocation()
  const now = Date.now()
  const path: FilePath = `${FOLDER}/${fileOf(formatDate(now, 'MM-DD-YYYY'))}`
  await phone.files.append(
    path,
    `${formatDate(now, 'MM/DD/YYYY HH:mm:ss')} (${quor.lat}, ${quor.lon}) - ${text}\n`,
  )
}

/**
 * Copies the last known position into the shared `quor`, with the time it was taken, which may be
 * earlier than that of the entry.
 */
function getLocation(): void {
  const position = { lat: lastPosition.lat, lon: lastPosition.lon, posTimeStamp: lastPosition.at }
  Object.assign(quor, position, { locationError: '' })
}

/**
 * A file that can't be read gives an empty text, the same as an empty file.
 */
async function readFileInQuorBackup(name: string): Promise<string> {
  const read = await phone.files.readText(`${FOLDER}/${name}`)
  return read.ok ? read.value : ''
}

/**
 * `date` must be written as in the file names, MM-DD-YYYY.
 */
export const loadQuorActionLog = (date: string) => readFileInQuorBackup(fileOf(date))

export const sendActionLog = async (date: string) => sendLogToServer(date, await loadQuorActionLog(date))

/** Whether the server has taken the log; undefined if it wasn't reached. */
async function sendLogToServer(date: string, text: string): Promise<boolean | undefined> {
  // Gives the same answer as a server that wasn't reached: the log hasn't been taken, and nothing
  // was refused.
  if (!doser.isLoaded) return undefined
  nameUser()
  const fields = {
    QUOR_USER: `${getPeopleID()}-${quor.address.replaceAll(':', '')}`,
    LOG_DATE: date,
    DEVICE_DETAILS: await deviceDetails(),
    LOG_STR: text,
  }
  const options = { common: [], compressed: true, url: getAccessoryLogAPI(), timeoutMs: 10 * SECOND }
  const answer = await exchange(SEND_LOG_TO_SERVER, fields, options)
  // Anything but a plain `true` in the reply counts as not taken.
  if (answer.ok) return answer.value.REPORT === true
  deviceLog(`Doser log not sent: ${answer.detail ?? answer.why}`)
  return undefined
}

/**
 * Makes up an ID of 12 characters once. One that exists is kept, so repeated calls change nothing.
 */
export function nameUser(): void {
  quor.userID ||= randomString(12, '0123456789abcdefghijklmnopqrstuvwxyz')
}

/**
 * The entry isn't waited for, so a slow write doesn't hold up the message. The promise is that of
 * the message alone.
 */
export function showDoserMessage(message: string, title: string, button: string): Promise<void> {
  void saveToActionLog(message)
  return showMessage(message, title, button)
}
