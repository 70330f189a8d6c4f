import { convertToEventTime } from '../../core/eldValues.ts'
import { CERTIFIED } from '../../records/log/elogRow.ts'
import { convertToEventDate, type Field, sequenceId } from '../lines/fields.ts'
import { withoutCommas } from '../lines/plainText.ts'
import { entriesOf } from '../load/dutyEntries.ts'
import type { EldFileData } from '../load/load.ts'
import type { ListedEvent } from './events.ts'
import type { CmvNumbers } from './vehicles.ts'

export const annotationsOf = ({ driver }: EldFileData, events: ListedEvent[]): Field[][] =>
  events
    .filter(({ reason }) => reason.trim() !== '')
    .map(({ sequence, reason, startTime }) => [
      sequenceId(sequence),
      driver.email,
      withoutCommas(reason).slice(0, 60),
      convertToEventDate(startTime),
      convertToEventTime(startTime),
      '',
    ])

export function certificationsOf(data: EldFileData, { cmvOrderNumber }: CmvNumbers): Field[][] {
  const noted = data.certifications.length > 0 ? data.certifications : firstCertified(data)
  return noted.map(({ eventTime, logDate, assetId }, place) => [
    sequenceId(place + 1),
    1,
    convertToEventDate(eventTime),
    convertToEventTime(eventTime),
    convertToEventDate(logDate),
    cmvOrderNumber(assetId),
  ])
}

/** A log that came from the server holds its certifications, but not the notes of them. */
function firstCertified({ entries, summaries, firstDay, lastDay }: EldFileData) {
  return entriesOf(entries, [CERTIFIED], firstDay, lastDay)
    .slice(0, 1)
    .map(({ startTime, logDate, assetId }) => {
      const summary = summaries.find(({ RouteDay }) => RouteDay === logDate)
      return { eventTime: summary?.CertDateTime || startTime, logDate, assetId }
    })
}

export const malfunctionsOf = (
  { malfunctions }: EldFileData,
  { ofMalfunction }: CmvNumbers,
  now: number,
): Field[][] =>
  malfunctions.map(({ diagcode, eventcode, rectime, assetid, odometer, enginehours }, place) => [
    sequenceId(place + 1),
    diagcode ?? 1,
    eventcode || 'O',
    convertToEventDate(rectime || now),
    convertToEventTime(rectime || now),
    Math.trunc(Number(odometer)) || 0,
    enginehours || 0,
    ofMalfunction(Math.trunc(Number(assetid)) || 0),
  ])

/** The server has written each of them as the rest of a line. */
export const loginsOf = ({ summaries }: EldFileData): Field[][] =>
  summaries
    .flatMap(({ LoginList }) => LoginList)
    .filter(Boolean)
    .map((login, place) => [sequenceId(place + 1), ...login.split(',')])
