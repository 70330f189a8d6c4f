import { showAndReadMessage } from '../../../config/notices.ts'
import { getPeopleID } from '../../../config/signIn.ts'
import { BACKUP_FOLDER } from '../../../core/backupFolder.ts'
import { phone } from '../../../platform/phone.ts'
import { type OfficeMessage, officeMessages } from '../../../records/carrier/officeMessages.ts'
import { isOn, listOf, numberOf, objectOf, textOf, wholeOf } from '../../../server/fields.ts'
import { commandCame } from '../wishes.ts'

const COMMAND = '!!CMD|'

/** Carries out the commands of the carrier's support. All other messages are shown, and read out. */
export function takeMessages(sent: unknown): void {
  for (const message of listOf(sent).map(messageOf)) {
    if (isCommand(message)) commandCame.emit(message)
    else showAndReadMessage(message.Message, message.Speed || undefined)
  }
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

/** Counts the log changes that the office proposes. They lie among the backup files until the driver has answered. */
export async function checkForOfficeRequests(): Promise<void> {
  const found = await phone.files.list(`storage/${BACKUP_FOLDER}`)
  const ofDriver = `officeelogs-${getPeopleID()}-`
  officeMessages.changeRequestCount = found.ok
    ? found.value.filter((file) => file.name.startsWith(ofDriver)).length
    : 0
}
