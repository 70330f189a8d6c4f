// Orders of the carrier's support to this phone. They run without a question to the driver.
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { wholeNumber } from '../../core/values.ts'
import { queueAgain } from '../../elog/wholeDays.ts'
import { pairTablet } from '../../link_wifi_ble/pairing/pair.ts'
import { getMissingDrivingRecsFromServer } from '../../recording/unidentified/serverRecords.ts'
import { type OfficeMessage, officeMessages } from '../../records/carrier/officeMessages.ts'
import { videoCall } from '../../records/carrier/videoCall.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { uploadELD } from '../../upload/log/logUpload.ts'
import { deleteStuckRow } from './deleteRow.ts'
import { keepOfficeChange } from './officeChange.ts'
import { dayOfDate, decodeText, readCommand, readOrder } from './readCommand.ts'
import { setBackupsAside } from './setBackupsAside.ts'

/**
 * The result is `unknown` because nobody reads it: `processEditFiles` neither waits for a command
 * nor looks at what it returns.
 */
type Command = (fields: string[], message: OfficeMessage) => unknown

/**
 * Keyed by the code in the message. Commands 1 to 3 get the fields as `readCommand` gives them;
 * those wrapped in `ofToday` get the fields unpacked from the first one.
 */
const COMMANDS: Record<number, Command> = {
  1: ([first, last]) => sendDaysAgain(dayOfDate(first), dayOfDate(last)),
  2: ([change]) => keepOfficeChange(decodeText(change) ?? ''),
  3: setBackupsAside,
  4: ofToday(2, ([table, row], { MessageID }) => deleteStuckRow(table, row, MessageID)),
  5: ofToday(0, () => {
    firmware.forceFWUpdate = true
  }),
  6: ofToday(2, ([truck, date]) => fetchRecords(wholeNumber(truck), dayOfDate(date))),
  7: ofToday(1, ([ratingMessage], { ScheduleID: ratingScheduleID }) => {
    // The old response is cleared together with the new question, or it would pass for the answer
    // to it.
    Object.assign(officeMessages, { ratingMessage, ratingScheduleID, ratingResponse: '' })
    void storeJobState()
  }),
  8: ofToday(1, ([line]) => pairTablet(line)),
  9: ofToday(1, ([incomingCallMessage], { MessageID }) => {
    // This alone doesn't make the phone ring: the check for incoming calls sets the time back to 0
    // unless `callActive` is set. The message's id serves as the channel.
    const call = { incomingCallMessage, incomingCallTime: Date.now(), incomingCallChannel: String(MessageID) }
    Object.assign(videoCall, call)
  }),
}

export function processEditFiles(message: OfficeMessage): void {
  const command = readCommand(message.Message)
  // A code that isn't in the table is passed over.
  if (command) void COMMANDS[command.code]?.(command.fields, message)
}

/** An order that counts on the day of its date only. With fewer than `least` fields it does nothing. */
function ofToday(least: number, command: Command): Command {
  // With `least` at 0 an empty list of fields is enough, but the order must still be readable.
  return ([base64], message) => {
    const fields = readOrder(base64)
    return fields && fields.length >= least && command(fields, message)
  }
}

async function sendDaysAgain(first?: number, last?: number): Promise<void> {
  if (first === undefined || last === undefined) return
  // The days have to be queued first, so that the upload finds them.
  await queueAgain(first, last)
  await uploadELD('Force From Server Command')
}

async function fetchRecords(truck?: number, day?: number): Promise<void> {
  if (truck === undefined || day === undefined) return
  await getMissingDrivingRecsFromServer(truck, day, { getAllRecords: true })
}
