import { expect, test } from 'vitest'
import type { QueueTable } from '../../../src/core/queues.ts'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { unpack } from '../../carrier/envelope.ts'
import { type App, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'

const [, , CENTRAL] = timezoneList
const PHOTO = 'cache/tempfiles/load.jpg'

type Row = Record<string, string | number | null>

/** Some columns must hold something real, or the row isn't sent or taken. */
const rowsOf = ({ jobList }: App, mark: number): Record<string, Row> => ({
  // No mark here: other requests name the driver's trailers, too.
  newassets: { assetname: 'Trailer 9' },
  routedetails: {
    ...{ routeid: todayMidnight(), fld1: null, fld2: null, routetractorid: 41, routetrailerid: 0 },
    routedata: JSON.stringify({ RouteDate: todayMidnight(), routeTractorID: 41, routeTrackingID: `${mark}` }),
  },
  manifestupdate: { routeid: dayDelta(todayMidnight(), -1) },
  sendarrival: { routdetailid: jobList.joblistAll[1].RouteDetailID },
  unscheduledstop: { type: 'R', stoptime: todayMidnight() },
  picture: {
    ...{ mainpic: PHOTO, mainpicuploaded: 'N', lastupload: '' },
    ...{ annotatepic: '', annotatepicuploaded: 'Y', audiofile: '', audiofileuploaded: 'Y' },
  },
  signature: { filepath: null, sigtype: '2' },
})

/**
 * Puts a row into a queue. `rowsOf` gives some columns. All others hold `mark`: by that the test finds the row's request.
 */
async function waits(app: App, { table, isPresentDrivers }: QueueTable, mark: number, peopleid: number) {
  const { db } = app
  const columns = await db.read<{ name: string }>(`SELECT name FROM pragma_table_info('${table}')`)
  const row: Row = {
    ...Object.fromEntries(columns.map(({ name }) => [name, mark])),
    ...rowsOf(app, mark)[table],
    ...(isPresentDrivers ? {} : { peopleid }),
  }
  const places = Object.keys(row).map(() => '?')
  const stored = await db.write(
    `INSERT INTO ${table} (${Object.keys(row)}) VALUES (${places})`,
    Object.values(row),
  )
  expect(stored).toMatchObject({ ok: true })
}

test('what waits in any queue when its driver loses the phone reaches the carrier once, and as his', async () => {
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T08:00')
  const [carrier, handset] = [openCarrier(), newHandset()]
  const { answer } = carrier
  let asked: { driver: number; text: string }[] = []
  carrier.answer = (url, body, at) => {
    const { fields } = unpack(body)
    asked.push({ driver: Number(fields.PEOPLEID), text: JSON.stringify(fields) })
    return answer(url, body, at)
  }

  async function signIn(name: string): Promise<App> {
    const app = await startApp(handset, carrier)
    await time.passes(10 * SECOND)
    void app.signIn(carrier.driver(name))
    await time.passes(SECOND)
    app.choosesZone(CENTRAL)
    await time.passes(MINUTE)
    return app
  }
  async function losesPhone(): Promise<void> {
    carrier.suffer({ kind: 'rejects keys' })
    await startApp(handset, carrier)
    await time.passes(10 * SECOND)
    carrier.suffer()
  }

  const app = await signIn('Renee')
  const { allQueues } = await import('../../../src/core/queues.ts')
  const queues = allQueues().map((queue, place) => ({ ...queue, mark: 7_100_001 + 1000 * place }))
  carrier.suffer({ kind: 'down' })
  await app.phone.files.write(PHOTO, 'light')
  const { id } = carrier.driver('Renee')
  for (const queue of queues) await waits(app, queue, queue.mark, id)
  // A day's papers are told with what the driver has said of them.
  const today = todayMidnight()
  for (const [papers, day] of Object.entries({ routedetails: today, manifestupdate: dayDelta(today, -1) })) {
    const { mark } = queues.find(({ table }) => table === papers)!
    const said = JSON.stringify({ document: { said: `${mark}`, before: [] } })
    const row = [id, 'said', day, said]
    await app.db.write('INSERT INTO agreed (peopleid, what, day, copy) VALUES (?, ?, ?, ?)', row)
  }
  await losesPhone()

  asked = []
  await signIn('Dale')
  await time.passes(5 * MINUTE)
  await losesPhone()
  await signIn('Renee')
  await time.passes(5 * MINUTE)
  const senders = queues.map(({ table, mark }) => [
    table,
    ...asked.filter(({ text }) => text.includes(String(mark))).map(({ driver }) => driver),
  ])
  expect(senders).toEqual(queues.map(({ table }) => [table, carrier.driver('Renee').id]))
})
