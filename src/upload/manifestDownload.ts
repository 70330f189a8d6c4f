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

/** Brings what the carrier knows of the truck and load of each day. Resolves when it is there, or can't come. */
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
  const own = [todayMidnight(), ...before, ...spokenDays()]
  const lines = reply.value.MANIFEST.split('\r')
  const sent = lines.flatMap(readManifest)
  const unread = lines.filter((line) => fieldsOf(line).length === 0).map((line) => Number.parseInt(line, 10))
  // The server may have heard of a change only after it wrote this answer.
  const isNews = (day: Manifest) => JSON.stringify(day) !== asked[day.RouteDay]
  const kept = Object.values(routeData.manifest).filter(
    (day) => [...own, ...unread].includes(day.RouteDay) || isNews(day),
  )
  Object.assign(routeData, {
    manifest: Object.fromEntries([...sent, ...kept].map((manifest) => [manifest.RouteDay, manifest])),
  })
  // A driver who signs in again may have corrected a day that his phone has forgotten since.
  layWordsOver(spokenDays().filter((day) => !asked[day]))
}

const textsByDay = (): Record<number, string> =>
  Object.fromEntries(
    Object.entries(routeData.manifest).map(([day, manifest]) => [day, JSON.stringify(manifest)]),
  )

const isNumber = (text: string) => /^-?\d+$/.test(text)

/**
 * The seventeen fields of a line. Drivers separate their trailers and documents by commas, too: what stands between them,
 * truck, plate, trailer and co-driver, tells where they end.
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

/** None of a line that names no day, or can't be read. What no line tells stays as it is. */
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
