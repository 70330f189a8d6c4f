// Each line of an IOSiX device goes to whoever reads its kind.
import { getLoginStatus } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { motion } from '../../records/engine/motion.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { type DeviceLine, linkWished } from '../deviceLine.ts'
import { refreshPostExtras } from '../signsOfLife.ts'
import { hearDebug, noteWifiDirectAddress, watchDog } from './debugTalk.ts'
import { hearStream, switchDueStreamsOn } from './featureStreams.ts'
import { hearFlashReply } from './flashReplies.ts'
import { hearBuffer, hearHistoryRecord, noteDeleted } from './history/pull.ts'
import { kindOf, type LineKind } from './lineKinds.ts'
import { giveUpGarbledLink, hearLive } from './live/live.ts'

const READERS = {
  buffer: hearBuffer,
  record: hearHistoryRecord,
  debug: (text) => (text.includes('DELETED') ? noteDeleted() : hearDebug(text)),
  stream: hearStream,
  live: hearLive,
  flash: hearFlashReply,
  unknown: () => deviceLog('The line is not identified'),
} satisfies Record<LineKind, (text: string, line: DeviceLine) => unknown>

export function hearLines(line: DeviceLine, texts: string[]): void {
  if (giveUpGarbledLink()) return
  if (line.road === 'access point' && hasOtherRoad()) {
    linkWished.emit('closeIOSixSocket')
    return
  }
  watchDog(line)
  switchDueStreamsOn()
  for (const text of texts) {
    deviceLog(`${line.road}: ${text}`)
    noteWifiDirectAddress(text, line)
    READERS[kindOf(text)](text, line)
    refreshPostExtras()
  }
  if (isLeftAlone()) linkWished.emit('disconnectBLE')
}

/** The records come over Bluetooth LE or USB, too. */
const hasOtherRoad = () =>
  [engineLink.lastBLEMsg, engineLink.lastSerialMsg].some((at) => !isDue(at, 10 * SECOND))

/** A paired truck has stood for long without a driver, and its device has nothing more to tell. */
const isLeftAlone = () =>
  tabletPair.assetID !== 0 &&
  tabletPair.connectLoggedOut !== 0 &&
  !getLoginStatus() &&
  engineLink.bufferUpdated &&
  motion.elapsedStationaryTime > tabletPair.connectLoggedOut
