import { convertToEventTime } from '../../core/eldValues.ts'
import { CERTIFIED } from '../../records/log/elogRow.ts'
import { convertToEventDate, type Field, sequenceId } from '../lines/fields.ts'
import { withoutCommas } from '../lines/plainText.ts'
import { entriesOf } from '../load/dutyEntries.ts'
import { daysOf, type EldFileData } from '../load/load.ts'
import type { ListedEvent } from './events.ts'
import { type Cmv, cmvNumber } from './vehicles.ts'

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

export const certificationsOf = (data: EldFileData, cmvs: Cmv[]): Field[][] =>
  daysOf(data)
    .flatMap((day) => {
      const noted = data.certifications.filter(({ logDate }) => logDate === day)
      return noted.length > 0 ? noted : certifiedInLog(data, day)
    })
    .map(({ eventTime, logDate, assetid }, place) => [
      sequenceId(place + 1),
      1,
      convertToEventDate(eventTime),
      convertToEventTime(eventTime),
      convertToEventDate(logDate),
      cmvNumber(cmvs, assetid),
    ])

/** For a day that came from the server: the phone has no event of its certification, but a row in the log. */
function certifiedInLog({ entries, summaries }: EldFileData, day: number) {
  const summary = summaries.find(({ RouteDay }) => RouteDay === day)
  return entriesOf(entries, [CERTIFIED], day)
    .slice(0, 1)
    .map(({ startTime, logDate, assetid }) => ({
      eventTime: summary?.CertDateTime || startTime,
      logDate,
      assetid,
    }))
}

/** By the law's codes. A row without any counts as a malfunction (1) of a kind that has no letter of its own ("O"). */
export const malfunctionsOf = ({ malfunctions }: EldFileData, cmvs: Cmv[], now: number): Field[][] =>
  malfunctions.map(({ diagcode, eventcode, rectime, assetid, odometer, enginehours }, place) => [
    sequenceId(place + 1),
    diagcode ?? 1,
    eventcode || 'O',
    convertToEventDate(rectime || now),
    convertToEventTime(rectime || now),
    Math.trunc(Number(odometer)) || 0,
    enginehours || 0,
    cmvNumber(cmvs, Math.trunc(Number(assetid))),
  ])

/** The server sends each login as text: the fields of a line, without the number in front. */
export const loginsOf = ({ summaries }: EldFileData): Field[][] =>
  summaries
    .flatMap(({ LoginList }) => LoginList)
    .filter(Boolean)
    .map((login, place) => [sequenceId(place + 1), ...login.split(',')])
