/*
 * Turns the loaded data into the text and name of the officer's file. `segmentsOf` builds the
 * titled segments in the order of the file, and `convert` then writes them out line by line,
 * adding up the check values for the one that closes the file. Users and vehicles are listed
 * first, because later records refer to them by their place in those lists.
 */
import { singleHexVal } from '../core/bytes/bytes.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { fileNameOf } from './fileName.ts'
import { fileCheckValue, lineCheckValue } from './lines/checkValues.ts'
import { recordOf } from './lines/fields.ts'
import { DUTIES_AND_MOVES, entriesOf } from './load/dutyEntries.ts'
import type { EldFileData } from './load/load.ts'
import { annotationsOf, certificationsOf, loginsOf, malfunctionsOf } from './segments/actions.ts'
import { enginePowerOf } from './segments/enginePower.ts'
import { eventsOf } from './segments/events.ts'
import { HEADER_LINES } from './segments/header.ts'
import { unidentifiedOf } from './segments/unidentified.ts'
import { usersOf } from './segments/users.ts'
import { cmvsOf } from './segments/vehicles.ts'

export type EldFile = {
  /** The file's text. */
  hosBlob: string
  /** The file's name. */
  outFile: string
  /** 1: an agriculture exemption stands in the log. */
  foundAg: 0 | 1
}

const CR = '\r'

/** The ELD output file, made of what was loaded and of the time alone. */
export function convert(data: EldFileData, now: number): EldFile {
  deviceLog('ELDFILEGEN: Start Convert')
  const segments = segmentsOf(data, now)
  let lineSum = 0
  let text = ''
  for (const [title, records] of segments) {
    text += title + CR
    for (const record of records) {
      const value = lineCheckValue(record)
      // Titles get no check value and don't count in the sum. It is the plain total of the line
      // values; `fileCheckValue` reduces it at the end.
      lineSum += value
      text += `${record},${singleHexVal(value)}${CR}`
    }
  }
  const { entries, firstDay, lastDay } = data
  // Looks at the same range of days as the file, and only at duties and moves.
  const foundAg = entriesOf(entries, DUTIES_AND_MOVES, firstDay, lastDay).some((entry) => entry.foundAg)
  return {
    hosBlob: `${text}End of File:${CR}${fileCheckValue(lineSum)}${CR}`,
    outFile: fileNameOf(data, now),
    foundAg: foundAg ? 1 : 0,
  }
}

function segmentsOf(data: EldFileData, now: number): [title: string, records: string[]][] {
  // The name is logged before the work starts, so if a segment throws, the last line in the device
  // log tells which one.
  const step = <Result>(name: string, make: () => Result): Result => {
    deviceLog(`ELDFILEGEN: ${name}`)
    return make()
  }
  const header = step('Begin Header Segment', () =>
    Object.entries(HEADER_LINES).map(([name, fieldsOf]) => step(name, () => recordOf(fieldsOf(data, now)))),
  )
  const users = step('User list segment', () => usersOf(data))
  const cmvs = step('CMV List Segment', () => cmvsOf(data))
  // The file counts lines from 1. If no user were marked as the driver, this would be 0, which is
  // no line of the list.
  const driver = users.findIndex(({ isDriver }) => isDriver) + 1
  const events = step('ELD Event List Segment', () => eventsOf(data, cmvs, driver))
  // Takes the finished events, since a note carries the number of its event.
  const annotations = step('ELD Event Annotations Segment', () => annotationsOf(data, events))
  const certifications = step('Cert/Recert Segment', () => certificationsOf(data, cmvs))
  const malfunctions = step('Malfunctions and Diag Segment', () => malfunctionsOf(data, cmvs, now))
  const logins = step('ELD Login Logout Segment', () => loginsOf(data))
  const power = step('CMV Engine Power-Up and Shut Down', () => enginePowerOf(data, cmvs))
  const unidentified = step('Unidentified Driver Profile Records', () => unidentifiedOf(data, cmvs))
  deviceLog('ELDFILEGEN: End Of File')

  // The order of the file. Places in `users` and `cmvs` become line numbers here, so neither may
  // be sorted or filtered after the segments above have used them. Events and unidentified records
  // arrive as finished text and skip `recordOf`.
  return [
    ['ELD File Header Segment:', header],
    ['User List:', users.map(({ last, first }, place) => recordOf([place + 1, 'D', last, first]))],
    ['CMV List:', cmvs.map(({ name, vin }, place) => recordOf([place + 1, name, vin]))],
    ['ELD Event List:', events.map(({ record }) => record)],
    ['ELD Event Annotations or Comments:', annotations.map(recordOf)],
    ["Driver's Certification/Recertification Actions:", certifications.map(recordOf)],
    ['Malfunctions and Data Diagnostic Events:', malfunctions.map(recordOf)],
    ['ELD Login/Logout Report:', logins.map(recordOf)],
    ['CMV Engine Power-Up and Shut Down Activity:', power.map(recordOf)],
    ['Unidentified Driver Profile Records:', unidentified],
  ]
}
