// One firmware update runs at a time, over whatever road. Meanwhile the rest of the link leaves the device alone.
import { markRaw } from 'vue'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { targetFirmware } from '../../engine/iosix/targetFirmware.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { isUpdateStarting } from '../linkState.ts'

const NOTHING_TO_TELL = {}

/** What the driver reads on the update page, and what is added to the note in the log. */
const OUTCOMES = {
  done: NOTHING_TO_TELL,
  stopped: NOTHING_TO_TELL,
  'not for this device': { shown: 'This engine device takes no new firmware this way.' },
  'other truck': { shown: 'This engine device is not in your truck.' },
  'not on its Wi-Fi': { shown: "The phone is not on the engine device's Wi-Fi." },
  'no image': {
    shown: 'The new firmware is missing on this phone, or damaged. The engine device was not changed.',
    noted: ' - FAILED. Could not open file.',
  },
  'not ready': { shown: 'The engine device is not ready for new firmware. It was not changed.' },
  'no answer': { shown: 'The engine device has not confirmed the update.' },
  refused: {
    shown: 'The engine device has refused the new firmware, and keeps its own.',
    noted: ' - FAILED',
  },
  'broken off': {
    shown: 'The connection to the engine device broke off. Stay near it and try again.',
    noted: ' - FAILED',
  },
} satisfies Record<string, { shown?: string; noted?: string }>

export type Outcome = keyof typeof OUTCOMES

const LONGEST_SILENCE = 120

class Update {
  /** The version that the carrier wants on this device; empty for no update. */
  readonly version = targetFirmware()
  private readonly endings: ((outcome: Outcome) => unknown)[] = []
  /** The driver has stopped the update himself, so he isn't told that it failed. */
  isStopped = false
  private silentSeconds = 0
  private outcome?: Outcome

  /** Ask before anything goes out: the driver may have stopped the update. */
  isWanted(): boolean {
    return session.update === this && isUpdateStarting()
  }

  progresses(share: number): void {
    this.silentSeconds = 0
    const percent = Math.floor(100 * share)
    if (percent === firmware.fwUpdatePercent) return
    firmware.fwUpdatePercent = percent
    deviceLog(`SOCKET: firmware update: ${percent}%`)
  }

  /** Calls `ending` however the update ends; at once if it has ended already. By then the link is free again. */
  atEnd(ending: (outcome: Outcome) => unknown): void {
    if (this.outcome) ending(this.outcome)
    else this.endings.push(ending)
  }

  /** Resolves when the update is no longer wanted, or hasn't moved for 2 minutes: some phones never answer a write. */
  async breaks(): Promise<Outcome> {
    for (; this.isWanted(); this.silentSeconds++) {
      if (this.silentSeconds >= LONGEST_SILENCE) return 'broken off'
      await wait(SECOND)
    }
    return 'broken off'
  }

  end(outcome: Outcome): void {
    this.outcome = outcome
    for (const ending of this.endings) ending(outcome)
  }
}

export type { Update }

const session = record<{ update?: Update }>(() => ({}))

export const isUpdating = () => session.update !== undefined

/** Runs an update from its beginning to its end. Does nothing while another one runs. */
export async function runUpdate(send: (update: Update) => Promise<Outcome>): Promise<void> {
  if (isUpdating()) return deviceLog('SOCKET: a firmware update runs already')
  const now = Date.now()
  const update = markRaw(new Update())
  session.update = update
  Object.assign(firmware, {
    updateBegunAt: now,
    lastUpdateBegunAt: now,
    sentVersion: update.version,
    fwUpdatePercent: 0,
    whyUpdateFailed: '',
  })
  let outcome: Outcome = 'broken off'
  try {
    const found = await Promise.race([send(update), update.breaks()])
    outcome = found !== 'done' && update.isStopped ? 'stopped' : found
  } finally {
    session.update = undefined
    Object.assign(firmware, { updateBegunAt: 0, webUploadBegunAt: 0 })
    update.end(outcome)
    await tell(outcome, update.version)
  }
}

/** The update ends before its next piece goes out. */
export function stopUpdate(): void {
  if (session.update) session.update.isStopped = true
  firmware.updateBegunAt = 0
}

async function tell(outcome: Outcome, version: string): Promise<void> {
  deviceLog(`SOCKET: firmware update to ${version}: ${outcome}`)
  const { shown = '', noted }: { shown?: string; noted?: string } = OUTCOMES[outcome]
  firmware.whyUpdateFailed = shown
  if (noted) await saveEldEdits(`Plugin Firmware update to version ${version}${noted}`, { type: AUDIT_NOTE })
}

/** Waits until `isSo()`, but `seconds` at most. */
export async function until(isSo: () => boolean, seconds: number): Promise<void> {
  for (let second = 0; second < seconds && !isSo(); second++) await wait(SECOND)
}
