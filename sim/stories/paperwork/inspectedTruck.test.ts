import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { setHomeTimeZone } from '../../../src/core/time/clock.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'

const [, , CENTRAL] = timezoneList
const TRUCK_118 = 41
const TRUCK_207 = 43

test.each([
  { after: 3, inspected: 0, truck: TRUCK_118 },
  { after: 4, inspected: 1, truck: TRUCK_207 },
  { after: 9, inspected: 1, truck: TRUCK_207 },
])(
  'an app that ends $after transactions after the inspection of another truck has both it and that truck, or neither',
  async ({ after, inspected, truck }) => {
    setHomeTimeZone(-6, false)
    const time = steppedTime('2026-06-10T07:00')
    const [carrier, handset] = [openCarrier(), newHandset()]
    async function starts() {
      const app = await startApp(handset, carrier)
      await time.passes(MINUTE)
      return { app, ...(await import('../../../src/records/route/routeData.ts')) }
    }
    const { app } = await starts()
    void app.signIn(carrier.driver('Dale'))
    await time.passes(SECOND)
    app.choosesZone(CENTRAL)
    await time.passes(2 * MINUTE)

    const { emptyForm } = await import('../../../src/inspection/record/form.ts')
    const { saveInspection } = await import('../../../src/inspection/record/saveInspection.ts')
    const chosen = {
      assetType: 1,
      trip: 2,
      postInspection: 0,
      inspectionID: TRUCK_207,
      inspectOD: 88_120,
    } as const
    app.life.endsAfter(after, 'stored')
    void saveInspection({ ...emptyForm({ inspTime: Date.now() }), ...chosen })
    await time.passes(20 * SECOND)

    const next = await starts()
    const rows = await next.app.db.read('SELECT 1 FROM elog WHERE inspectionassetid = ?', [TRUCK_207])
    expect([rows.length, next.routeData.routeTractorID]).toEqual([inspected, truck])

    // He drives the other one after all.
    const { takeTruck } = await import('../../../src/config/lookups/routeVehicle.ts')
    const { saveRouteDetails } = await import('../../../src/papers/saveRouteDetails.ts')
    takeTruck(TRUCK_118)
    void saveRouteDetails()
    await time.passes(2 * MINUTE)
    next.app.life.ends()
    expect((await starts()).routeData.routeTractorID).toBe(TRUCK_118)
  },
)
