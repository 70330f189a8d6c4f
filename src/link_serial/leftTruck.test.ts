/*
 * Plays a day on which the driver switches his route to another truck while the phone still hears
 * the old one's adapter. The old truck then drives away without him. Neither his duty, the new
 * route's odometer nor the rows sent to the server may take anything from it.
 */
import { expect, test } from 'vitest'
import { linkedDay } from '../../sim/linkedDay.ts'
import { takeTruck } from '../config/lookups/routeVehicle.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { saveRouteDetails } from '../papers/saveRouteDetails.ts'
import { engineHeard } from '../records/engine/engineHeard.ts'
import { duty } from '../records/log/duty.ts'
import { ON_DUTY } from '../records/log/elogRow.ts'
import { routeData } from '../records/route/routeData.ts'

const NEXT_TRUCK = 43

test.each(['OBD-II', 'J1939'] as const)(
  'the %s adapter of the truck that he has left tells nothing of the next one, and a colleague may drive it off',
  async (engineDevice) => {
    const { driver, phone, server, time, truck } = await linkedDay({ engineDevice })
    truck.startEngine()
    await driver.goes(ON_DUTY)
    await time.passes(MINUTE)
    takeTruck(NEXT_TRUCK)
    await saveRouteDetails()
    await time.passes(3 * MINUTE)
    // The old adapter must still be heard, or the checks below would prove nothing.
    expect(engineHeard()).toBe('talks')

    // The phone's position no longer moves, so the truck drives off while the driver stays behind.
    phone.position.moveTo = () => undefined
    truck.drive()
    await time.passes(2 * MINUTE)
    await saveRouteDetails()
    await time.passes(10 * SECOND)
    expect(duty.currentDuty).toBe(ON_DUTY)
    expect(routeData).toMatchObject({ routeTractorID: NEXT_TRUCK, routeODStart: 0, routeODEnd: 0 })
    const told = server.holdings.received.routeDetails.filter(
      ({ ROUTETRACTORID }) => ROUTETRACTORID === NEXT_TRUCK,
    )
    // The loop below would also pass with no rows, so at least one must have arrived.
    expect(told.length).toBeGreaterThan(0)
    for (const row of told) expect(row).toMatchObject({ VIN: null, DISTANCE: null, MODEMSN: null })
  },
)
