// A driver without a network signs the inspection of a trailer that he has made, and its repair. The app is killed and
// answers of the carrier are lost: in the end it has each record once, of the right trailer, with its own signature.
import { expect, test } from 'vitest'
import { DAY_UNIX, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { setHomeTimeZone } from '../../../src/core/time/clock.ts'
import type { FilePath } from '../../../src/platform/storage/files.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { type App, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'

const [, , CENTRAL] = timezoneList

/** What the driver uses of the app, in the run that was started last. */
const thisRun = async () => ({
  ...(await import('../../../src/inspection/record/form.ts')),
  ...(await import('../../../src/inspection/record/saveInspection.ts')),
  ...(await import('../../../src/inspection/record/vehicleSignature.ts')),
  ...(await import('../../../src/inspection/record/storeVehicleRecord.ts')),
})

test.each([
  { after: 4, last: 'stored' },
  { after: 9, last: 'lost' },
  { after: 16, last: 'stored' },
  { after: 25, last: 'lost' },
] as const)('signed records outlast an end $after transactions after the network came back', async (end) => {
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T07:00')
  const [carrier, tablet] = [openCarrier(), newHandset()]
  let app: App
  const starts = async () => {
    app = await startApp(tablet, carrier)
    await time.passes(20 * SECOND)
  }
  const signs = async (signer: string) => {
    const signing = (await thisRun()).signVehicleRecord(() => Date.now(), signer)
    await time.passes(SECOND)
    const filePath: FilePath = `cache/tempfiles/${signer}.png`
    await app.phone.files.write(filePath, 'ink')
    const { signed } = app.pageStack.pages.at(-1)!.options as { signed(signature: object): void }
    app.pageStack.pages.pop()
    signed({ dataURL: '', filePath, sigJobContact: signer })
    return (await signing)!
  }
  const inspects = async (trailerAssetName: string) => {
    const signedAt = await signs(`Driver of ${trailerAssetName}`)
    const { emptyForm, saveInspection } = await thisRun()
    const chosen = { assetType: 2, trip: 2, postInspection: 0, trailerAssetName } as const
    void saveInspection({ ...emptyForm({ inspTime: Date.now() }), signedAt, ...chosen })
    await time.passes(20 * SECOND)
  }
  const repairs = async (trailer: string) => {
    const dvirsigtime = await signs(`Mechanic of ${trailer}`)
    const [made] = await Promise.all([app.storeTrailer(trailer), time.passes(6 * SECOND)])
    const repair = { type: 7, logtime: Date.now(), dvirsigtime, pictureid: 0, resolvedby: trailer }
    void (await thisRun()).storeVehicleRecord({ assetid: made![0], ...repair })
    await time.passes(SECOND)
  }

  await starts()
  void app!.signIn(carrier.driver('Dale'))
  await time.passes(SECOND)
  app!.choosesZone(CENTRAL)
  await time.passes(2 * MINUTE)

  carrier.suffer({ kind: 'down' })
  for (const trailer of ['Trailer 9001', 'Trailer 9002']) {
    await inspects(trailer)
    await repairs(trailer)
    app!.life.ends()
    time.sleeps(DAY_UNIX)
    await starts()
    await time.passes(MINUTE)
  }

  carrier.suffer({ kind: 'loses replies', times: 12 })
  app!.life.endsAfter(end.after, end.last)
  await time.passes(2 * MINUTE)
  carrier.suffer({ kind: 'breaks', times: 4 })
  app!.life.ends()
  await starts()
  // The log goes up every half hour.
  await time.passes(40 * MINUTE)

  const { received, assets, logs } = carrier.holdings
  const nameOf = (id: unknown) => assets.find(({ ID }) => ID === Number(id))?.AN
  const signerOf = (id: unknown) => received.signatures.find((row) => row.id === Number(id))?.JOBCONTACT
  const told = received.vehicleRecords.map(({ ASSETID, TYPE, PICTUREID }) => [
    nameOf(ASSETID),
    TYPE,
    TYPE === 7 && signerOf(PICTUREID),
  ])
  expect(told.toSorted()).toEqual([
    ['Trailer 9001', 2, false],
    ['Trailer 9001', 7, 'Mechanic of Trailer 9001'],
    ['Trailer 9002', 2, false],
    ['Trailer 9002', 7, 'Mechanic of Trailer 9002'],
  ])
  expect(received.signatures).toHaveLength(4)
  const inspected = logs[carrier.driver('Dale').id].filter(({ DUTYSTATUS }) => DUTYSTATUS === 8)
  expect(inspected.map((row) => nameOf(row.INSPECTION_ASSETID))).toEqual(['Trailer 9001', 'Trailer 9002'])
  expect(await app!.db.read('SELECT 1 FROM assetlog UNION ALL SELECT 1 FROM signature')).toEqual([])
})
