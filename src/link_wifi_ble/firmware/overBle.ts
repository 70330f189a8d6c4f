/*
 * Sends a firmware image to the connected device in small numbered packets: STARTFLASH, the
 * records of the image, then ENDFLASH. The device's replies arrive as events beside this flow, and
 * `hearReplies` collects them in an object that `sendFirmware` looks at between its steps.
 * runUpdate lends the session, whose `isWanted` is asked before each packet and whose `atEnd`
 * cleans up.
 */
import { isEngineOfRoute } from '../../config/lookups/whoseEngine.ts'
import { configNumber, configText } from '../../config/settings.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { flashReplied } from '../../engine/iosix/flashReplies.ts'
import { deviceFamily } from '../../engine/iosix/targetFirmware.ts'
import { deviceSpoke } from '../../records/engine/engineHeard.ts'
import { engineLink, IOSIX } from '../../records/engine/engineLink.ts'
import { type BleConnection, ble, IOSIX_DATA } from '../ble/connection.ts'
import { checkFob } from '../devices/fobCheck.ts'
import { renewLink } from '../keepLink.ts'
import { isIos } from '../linkState.ts'
import { countRecords, flashCommand, flashRecord } from './flashPackets.ts'
import { readImage } from './image.ts'
import { type Outcome, runUpdate, type Update, until } from './session.ts'

/** Gives the connected device its new firmware, unless an update runs already. */
export const updateOverBle = () => runUpdate(sendFirmware)

/**
 * The checks come first, so that a device of the wrong kind or of another truck gets no packet at
 * all. Each way out returns the outcome that the session reports.
 */
async function sendFirmware(update: Update): Promise<Outcome> {
  const { connection } = ble
  const isFlashable = engineLink.pluginDeviceType === IOSIX && deviceFamily() !== 'V1'
  if (!connection || !isFlashable || !update.version) return 'not for this device'
  const serial = configText('MODEM_SN')
  // An unknown serial number skips the first check, but the engine must belong to the route in any
  // case.
  if ((serial && !checkFob(serial)) || !isEngineOfRoute()) return 'other truck'
  const image = await readImage(update.version)
  if (!image) return 'no image'

  const pause = configNumber((await isIos()) ? 'IOS_BLE_UPDATE_PAUSE' : 'ANDROID_BLE_UPDATE_PAUSE')
  // Listens before STARTFLASH goes out, so that a quick reply isn't lost.
  const replies = hearReplies(update)
  const write = writer(update, connection)
  await wait(3 * SECOND)
  await write(flashCommand(0, 'STARTFLASH'))
  await until(() => replies.isReady || replies.verdict !== undefined, 10)
  if (!replies.isReady) return 'not ready'

  // A device that has got half of its firmware waits for the rest until its connection ends.
  update.atEnd((outcome) => outcome !== 'done' && renewLink())
  await wait(10 * SECOND)
  const records = countRecords(image.bytes)
  for (let number = 0; number < records; number++) {
    // The device can give its verdict before the end, and then the remaining records are
    // pointless.
    if (replies.verdict) return replies.verdict
    if (!(await write(flashRecord(image.bytes, number)))) return 'broken off'
    update.progresses(number / records)
    await wait(pause)
  }
  await wait(5 * SECOND)
  // Records carry the numbers 1 to `records`, so this is the next one. Only its low byte is sent:
  // after 313 records, 314 goes out as 58.
  if (!(await write(flashCommand(records + 1, 'ENDFLASH')))) return 'broken off'
  await until(() => replies.verdict !== undefined, 20)
  return replies.verdict ?? 'no answer'
}

/**
 * The session makes no difference between a failed and a refused image.
 */
const VERDICTS = { done: 'done', failed: 'refused', refused: 'refused' } as const

function hearReplies(update: Update): { isReady: boolean; verdict?: Outcome } {
  const heard: ReturnType<typeof hearReplies> = { isReady: false }
  const stop = flashReplied.on((reply) => {
    if (reply === 'ready') heard.isReady = true
    else heard.verdict = VERDICTS[reply]
  })
  update.atEnd(stop)
  return heard
}

/**
 * Returns false once the update is stopped or a write fails, which ends the loop over the records.
 */
const writer = (update: Update, connection: BleConnection) => async (packet: Uint8Array) => {
  if (!update.isWanted() || !(await connection.write(IOSIX_DATA, packet, 'unanswered'))) return false
  // Meanwhile the device tells nothing of its engine, and must not count as lost.
  deviceSpoke()
  return true
}
