// Three days without a network: photos with drawings, notes and signatures, and proofs of delivery. The app is killed on the
// way, and uploads break off: in the end the carrier has each of them once, with its own files.
import { afterEach, expect, test, vi } from 'vitest'
import { DAY_UNIX, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { setHomeTimeZone } from '../../../src/core/time/clock.ts'
import type { FilePath } from '../../../src/platform/storage/files.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { type App, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'

afterEach(() => vi.unstubAllGlobals())

const [, , CENTRAL] = timezoneList
const STOP = 'Ozark Grocers Distribution'

/** A file of so many bytes. The test tells the carrier's files apart by their lengths. */
const ink = (length: number) => 'x'.repeat(length)
const drawing = (length: number) => `data:image/png;base64,${btoa(ink(length))}`

async function sign(app: App, length: number): Promise<FilePath> {
  const file: FilePath = `cache/tempfiles/sig${length}.png`
  await app.phone.files.write(file, ink(length))
  return file
}

/** The drawing is `length` bytes long, the signature ten more. */
async function photographs(app: App, length: number): Promise<void> {
  const { RouteDetailID } = app.jobList.joblistAll.find(({ JobName }) => JobName === STOP)!
  await app.pushPage('camera')
  const camera = app.openCameraPage({ RouteDetailID, picTime: Date.now() }, () => drawing(length))
  await camera.selectPicture()
  await camera.audio.startAudioRecording()
  camera.page.drawStarted = true
  const signing = camera.sign()
  const filePath = await sign(app, length + 10)
  const { signed } = app.pageStack.pages.at(-1)!.options as { signed(signature: object): void }
  app.pageStack.pages.pop()
  signed({ dataURL: '', filePath, sigJobContact: `Signer ${length}` })
  await signing
  await camera.savePicture()
}

async function delivers(app: App, name: string, length: number): Promise<void> {
  const stop = app.jobList.joblistAll.find(({ JobName }) => JobName === name)!
  const entered = { CheckNum: `${length}`, AmountPaid: 5, ContactName: name, StopNotes: '' }
  await app.storeDelivery(stop, entered, { filePath: await sign(app, length), signed: [] })
}

test.each([
  { after: 12, last: 'stored' },
  { after: 30, last: 'lost' },
  { after: 45, last: 'stored' },
] as const)(
  'three days offline outlast an end $after transactions after the network came back',
  async ({ after, last }) => {
    setHomeTimeZone(-6, false)
    const time = steppedTime('2026-06-10T07:00')
    const carrier = openCarrier()
    const tablet = newHandset()
    const starts = async () => {
      const app = await startApp(tablet, carrier)
      await time.passes(20 * SECOND)
      return app
    }
    let app = await starts()
    void app.signIn(carrier.driver('Dale'))
    await time.passes(SECOND)
    app.choosesZone(CENTRAL)
    await time.passes(2 * MINUTE)

    carrier.suffer({ kind: 'down' })
    await delivers(app, STOP, 41)
    await time.passes(SECOND)
    await delivers(app, 'Rolla Building Supply', 42)
    await time.passes(SECOND)
    for (const length of [100, 200, 300]) {
      await photographs(app, length)
      await time.passes(MINUTE)
      app.life.ends()
      app = await starts()
    }
    for (const _ of [1, 2, 3]) {
      app.life.ends()
      time.sleeps(DAY_UNIX)
      app = await starts()
      await time.passes(5 * MINUTE)
    }

    carrier.suffer({ kind: 'loses replies', times: 9 })
    app.life.endsAfter(after, last)
    await time.passes(2 * MINUTE)
    carrier.suffer({ kind: 'breaks', times: 4 })
    app.life.ends()
    app = await starts()
    await time.passes(10 * MINUTE)

    const { pictures, signatures } = carrier.holdings.received
    const photos = pictures.filter(({ SAVE_FILE_TYPE }) => SAVE_FILE_TYPE === '1')
    expect([photos.length, pictures.length]).toEqual([3, 9])
    const ofPhotos = photos.map(({ id }) => {
      const [drawn] = pictures.filter((row) => row.SAVE_FILE_TYPE === '2' && Number(row.MAIN_PICID) === id)
      const [signed] = signatures.filter(({ PICTUREID }) => Number(PICTUREID) === id)
      return [drawn.size, signed.size, signed.JOBCONTACT]
    })
    expect(ofPhotos.toSorted()).toEqual([
      [100, 110, 'Signer 100'],
      [200, 210, 'Signer 200'],
      [300, 310, 'Signer 300'],
    ])
    const deliveries = signatures.filter(({ SIGTYPE }) => SIGTYPE === '0')
    expect(deliveries.map(({ size, CHECKNUM }) => [size, CHECKNUM]).toSorted()).toEqual([
      [41, '41'],
      [42, '42'],
    ])
    expect(signatures).toHaveLength(5)
    expect(await app.db.read('SELECT 1 FROM picture UNION ALL SELECT 1 FROM signature')).toEqual([])
  },
)
