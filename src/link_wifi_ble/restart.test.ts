/*
 * Starts the whole app twice on one simulated handset and checks that the engine device is heard
 * again after the second start. The handset and the carrier outlive the first app, so the second
 * one finds what the first has left there. Nobody signs in or chooses a time zone a second time.
 */
import { expect, test } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { cabOf, newHandset, startApp } from '../../sim/restart/startApp.ts'
import { steppedTime } from '../../sim/time.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { timezoneList } from '../records/app/timezoneList.ts'
import { SLEEPER } from '../records/log/elogRow.ts'

const CENTRAL = timezoneList.find(({ standardOffset }) => standardOffset === -6)

test.each(['Android', 'browser'] as const)(
  '%s: a start without a network brings the link',
  async (platform) => {
    const time = steppedTime('2026-06-10T07:00')
    const [carrier, handset] = [openCarrier(), newHandset()]
    const details = { ...(await handset.device.details()), platform }
    // Replaced on the handset itself, so both starts see the same platform.
    handset.device.details = async () => details
    const first = await startApp(handset, carrier, { engineDevice: true })
    await time.passes(5 * SECOND)
    void first.signIn(carrier.driver('Dale'))
    await time.passes(5 * SECOND)
    first.choosesZone(CENTRAL)
    await time.passes(3 * MINUTE)
    const { device } = cabOf(carrier)
    expect(device.isHeard()).toBe(true)

    // The network fails only after the first start has linked the device, so the second must
    // manage with what the handset holds.
    carrier.suffer({ kind: 'down' })
    await startApp(handset, carrier, { engineDevice: true })
    await time.passes(90 * SECOND)
    expect(device.isHeard()).toBe(true)
  },
)

test.each(['IOSiX', 'IOSiX Wi-Fi'] as const)(
  '%s: a driver who drives off from the berth has his engine, also when the app was restarted there',
  async (make) => {
    const time = steppedTime('2026-06-10T07:00')
    const [carrier, handset] = [openCarrier(), newHandset()]
    const first = await startApp(handset, carrier, { engineDevice: make })
    await time.passes(5 * SECOND)
    void first.signIn(carrier.driver('Dale'))
    await time.passes(5 * SECOND)
    first.choosesZone(CENTRAL)
    await time.passes(MINUTE)
    void first.setCurrentDuty(SLEEPER)
    await time.passes(MINUTE)

    const app = await startApp(handset, carrier, { engineDevice: make })
    // Ten minutes in the berth leave the device unheard. That makes the later `true` a proof that
    // driving off brought the link, not the restart.
    await time.passes(10 * MINUTE)
    const { device, truck } = cabOf(carrier)
    expect(device.isHeard()).toBe(false)
    truck.startEngine()
    truck.drive()
    await time.passes(6 * MINUTE)
    expect(device.isHeard()).toBe(true)
    // The drive began in the sleeper berth, so it must turn up once, as driving that isn't
    // assigned yet.
    await app.getUnassignedDrivingFromLocal()
    expect(app.unassignedDriving.drives).toHaveLength(1)
  },
)
