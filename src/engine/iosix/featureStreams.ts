import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { deviceTalk } from '../../records/engine/deviceTalk.ts'
import { engineTuning } from '../../records/engine/engineTuning.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { streamWished } from '../deviceLine.ts'
import { engineRow, storeTransition } from '../engineRows.ts'
import { STREAMS, streamOf } from './lineKinds.ts'

const FUEL = 0
const DIAGNOSTIC = 1
const FIRST_TYPE = 3

/** For each feature index: its latest line, when that came, and when the last stored one came. */
const streams = record(() => ({ latest: Array.from({ length: 7 }, () => ({ text: '', at: 0, savedAt: 0 })) }))

/** Asks the engine device for the data streams that it can send. */
export function getFeatureDataFromPlugin(): void {
  for (const { idx } of STREAMS) streamWished.emit({ idx, on: true })
}

export function switchDueStreamsOn(): void {
  for (const { idx } of STREAMS) {
    const wait = engineTuning.eLDFeatureWait[idx]
    if (wait && isDue(deviceTalk.eLDFeatureStatus[idx], wait)) streamWished.emit({ idx, on: true })
  }
}

export function hearStream(text: string): void {
  const { idx } = streamOf(text)!
  const now = Date.now()
  // A second colon is the head of another line that ran into this one.
  if (text.split(':').length === 2) Object.assign(streams.latest[idx], { text, at: now })
  if (isDue(deviceTalk.eLDFeatureStatus[idx], MINUTE)) streamWished.emit({ idx, on: false })

  // An engine without trouble codes sends none. The carrier must learn that there are none, so a line that says so is stored.
  const diagnostic = streams.latest[DIAGNOSTIC]
  if (idx === FUEL && isDue(diagnostic.at, engineTuning.eLDFeatureWait[DIAGNOSTIC] + 5 * MINUTE))
    Object.assign(diagnostic, { text: 'Diagnostic: ,0,0', at: now })
}

export async function saveFeatureStreams(): Promise<void> {
  for (const { idx } of STREAMS) {
    const { text, at, savedAt } = streams.latest[idx]
    if (at - savedAt <= MINUTE) continue
    const seconds = Math.floor(at / SECOND)
    const stored = await storeTransition({
      ...engineRow(seconds * SECOND),
      type: FIRST_TYPE + idx,
      histtime: seconds,
      recordtime: seconds * SECOND,
      datastream: text,
      speed: obdData.lastTruckSpeed,
    })
    if (stored === 'stored') streams.latest[idx].savedAt = at
  }
}
