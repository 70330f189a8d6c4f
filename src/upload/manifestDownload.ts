import { GET_ALL_MANIFEST } from '../core/commands.ts'
import { record } from '../core/record.ts'
import { checkConnection } from '../core/screen/connection.ts'
import { cleanReason } from '../core/text/texts.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { emptyManifest, layWordsOver } from '../papers/declared.ts'
import { readWords, spokenDays } from '../papers/words.ts'
import { type Manifest, routeData } from '../records/route/routeData.ts'
import { numberOrNull, textOf, wholeOf } from '../server/fields.ts'
import { instant } from '../server/reader.ts'
import { request } from '../server/request.ts'
import { uploadELD } from './log/logUpload.ts'

const state = record(() => ({ running: undefined as Promise<void> | undefined }))

/** Fetches what the carrier knows of each day's truck and load. Resolves when that is there, or can't come. */
export async function getAllManifest(): Promise<void> {
  state.running ??= fetchManifests().finally(() => {
    state.running = undefined
  })
  await state.running
}

async function fetchManifests(): Promise<void> {
  void uploadELD('getAllManifest')
  if (!checkConnection()) return
  await readWords()
  const [before, asked] = [spokenDays(), textsByDay()]
  const reply = await request(GET_ALL_MANIFEST, {})
  if (!reply.ok || typeof reply.value.MANIFEST !== 'string') return
  // The phone's version counts for today, and for days with changes that the carrier hasn't confirmed.
  const own = [todayMidnight(), ...before, ...spokenDays()]
  const lines = reply.value.MANIFEST.split('\r')
  const sent = lines.flatMap(readManifest)
  const unread = lines.filter((line) => fieldsOf(line).length === 0).map((line) => Number.parseInt(line, 10))
  // A day that has changed since the request stays: the server may have written its answer before it heard of the change.
  const isNews = (day: Manifest) => JSON.stringify(day) !== asked[day.RouteDay]
  const kept = Object.values(routeData.manifest).filter(
    (day) => [...own, ...unread].includes(day.RouteDay) || isNews(day),
  )
  Object.assign(routeData, {
    manifest: Object.fromEntries([...sent, ...kept].map((manifest) => [manifest.RouteDay, manifest])),
  })
  // The phone may have the driver's own corrections of a day that it knows only now, as after a new sign-in. They are put into that day.
  layWordsOver(spokenDays().filter((day) => !asked[day]))
}

const textsByDay = (): Record<number, string> =>
  Object.fromEntries(
    Object.entries(routeData.manifest).map(([day, manifest]) => [day, JSON.stringify(manifest)]),
  )

const isNumber = (text: string) => /^-?\d+$/.test(text)

/**
 * A line has seventeen fields, separated by commas. A driver may have entered several trailers (the 7th field) or documents (the 13th),
 * which have commas between them, too. The ids of truck, trailer and co-driver stand between these two, and tell where each ends.
 */
function fieldsOf(line: string): string[] {
  const parts = line.split(',')
  if (parts.length <= 17) return parts
  const [head, middle, tail] = [parts.slice(0, 6), parts.slice(6, -4), parts.slice(-4)]
  const truck = middle.findLastIndex(
    (part, at) =>
      at > 0 &&
      at + 5 < middle.length &&
      [part, middle[at + 2], middle[at + 3]].every(isNumber) &&
      !isNumber(middle[at + 4]),
  )
  if (truck < 0) return []
  const [trailers, documents] = [middle.slice(0, truck), middle.slice(truck + 5)]
  return [...head, trailers.join(','), ...middle.slice(truck, truck + 5), documents.join(','), ...tail]
}

/** The day that a line tells of; none if it can't be read. What isn't in the line stays as the phone has it. */
function readManifest(line: string): Manifest[] {
  const fields = fieldsOf(line)
  const RouteDay = instant(fields[0])
  if (RouteDay === undefined) return []
  return [
    {
      ...(routeData.manifest[RouteDay] ?? emptyManifest(RouteDay)),
      StartOdometerAOBRD: numberOrNull(fields[1]),
      EndOdometerAOBRD: numberOrNull(fields[2]),
      RouteODStart: numberOrNull(fields[3]),
      RouteODEnd: numberOrNull(fields[4]),
      EditedOdometer: wholeOf(fields[5]),
      LteTrailerNumber: textOf(fields[6]),
      RouteTracktorID: wholeOf(fields[7]),
      LicensePlate: cleanReason(textOf(fields[8])),
      RouteTrailerID: [wholeOf(fields[9])],
      CoDriverID: wholeOf(fields[10]),
      CoDriverName: textOf(fields[11]),
      RouteTrackingID: cleanReason(textOf(fields[12])),
      RouteID: textOf(fields[13]),
      FMCSAAuthentication: textOf(fields[14]),
      TruckNumber: textOf(fields[15]),
      AllowDriveUpdate: wholeOf(fields[16]),
    },
  ]
}
