// Each change that the office proposes lies in a file of its own: "officeelogs-1204-20260610-17-1781067600000.txt".
import { getBackupFileList } from '../../backup/folder/backupFolder.ts'
import { getPeopleID } from '../../config/signIn.ts'

export type ChangeRequest = {
  fileName: string
  /** The log day as yyyy-MM-dd, and its midnight. */
  fileDate: string
  logDate: number
  /** The office's number of the change. */
  sessionID: string
}

/** The parts are: driver's id, date, number of the change, and the instant of the day's midnight. */
const NAME = /^officeelogs-(\d+)-(\d{4})(\d\d)(\d\d)-(-?\d+)-(\d+)\.txt$/

function requestOf(fileName: string): ChangeRequest[] {
  const [, person, year, month, date, sessionID, logDate] = NAME.exec(fileName) ?? []
  if (Number(person) !== getPeopleID()) return []
  return [{ fileName, fileDate: `${year}-${month}-${date}`, sessionID, logDate: Number(logDate) }]
}

export const listChangeRequests = async (): Promise<ChangeRequest[]> =>
  (await getBackupFileList('officeelogs-')).flatMap(requestOf)
