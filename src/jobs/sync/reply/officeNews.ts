import { showAndReadMessage } from '../../../config/notices.ts'
import { getPeopleID } from '../../../config/signIn.ts'
import { BACKUP_FOLDER } from '../../../core/backupFolder.ts'
import { record } from '../../../core/record.ts'
import { phone } from '../../../platform/phone.ts'
import { type OfficeMessage, officeMessages } from '../../../records/carrier/officeMessages.ts'
import { isOn, listOf, numberOf, objectOf, textOf, wholeOf } from '../../../server/fields.ts'
import { commandCame } from '../wishes.ts'

const COMMAND = '!!CMD|'

/** Shows the office's messages and reads them out. Commands of the carrier's support are carried out. */
export function takeMessages(sent: unknown): void {
  const messages = listOf(sent).map(messageOf)
  for (const message of messages.filter(isCommand)) commandCame.emit(message)
  if (counted.driver !== getPeopleID()) void checkForOfficeRequests()
  for (const { Message, Speed } of messages.filter((message) => !isCommand(message)))
    showAndReadMessage(Message, Speed || undefined)
}

export const isCommand = ({ Message }: OfficeMessage) => Message.startsWith(COMMAND)

export function messageOf(sent: unknown): OfficeMessage {
  const message = objectOf(sent)
  return {
    MessageID: wholeOf(message.MessageID),
    Message: textOf(message.Message),
    ScheduleID: wholeOf(message.ScheduleID),
    FromID: wholeOf(message.FromID),
    Speed: numberOf(message.Speed),
    MessageRead: isOn(message.MessageRead),
  }
}

/** The driver for whom the office's change requests were last counted. */
const counted = record(() => ({ driver: 0 }))

/** Counts the log changes that the office proposes. They lie among the backup files until the driver has answered. */
export async function checkForOfficeRequests(): Promise<void> {
  const found = await phone.files.list(`storage/${BACKUP_FOLDER}`)
  if (found.ok) counted.driver = getPeopleID()
  const ofDriver = `officeelogs-${getPeopleID()}-`
  officeMessages.changeRequestCount = found.ok
    ? found.value.filter((file) => file.name.startsWith(ofDriver)).length
    : 0
}
