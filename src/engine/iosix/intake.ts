/*
 * Takes the whole lines that came over a link and hands each, in order, to the reader for its
 * kind. Before the first line is read, a link with too many broken lines is given up, and lines
 * from the access point are dropped while another road is heard. The watchdog and the due streams
 * get their turn once per batch, not per line.
 */
import { deviceLog } from '../../core/deviceLog.ts'
import { hearing } from '../../records/engine/engineHeard.ts'
import { type DeviceLine, linkNews } from '../deviceLine.ts'
import { refreshPostExtras } from '../signsOfLife.ts'
import { hearDebug, noteWifiDirectAddress, watchDog } from './debugTalk.ts'
import { hearStream, switchDueStreamsOn } from './featureStreams.ts'
import { hearFlashReply } from './flashReplies.ts'
import { hearBuffer, hearHistoryRecord } from './history/pull.ts'
import { kindOf, type LineKind } from './lineKinds.ts'
import { giveUpGarbledLink, hearLive } from './live/live.ts'

const READERS = {
  buffer: hearBuffer,
  record: hearHistoryRecord,
  // A confirmed deletion ends here: the `||` is already true, so hearDebug doesn't get the text.
  debug: (text) => text.includes('DELETED') || hearDebug(text),
  stream: hearStream,
  live: hearLive,
  flash: hearFlashReply,
  unknown: () => deviceLog('The line is not identified'),
} satisfies Record<LineKind, (text: string, line: DeviceLine) => unknown>

export function hearLines(line: DeviceLine, texts: string[]): void {
  if (giveUpGarbledLink()) return
  // The same records come over another link, too.
  if (line.road === 'access point' && hearing.road !== 'access point') {
    linkNews.emit('comes twice')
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
}
