import { reactive, toRaw } from 'vue'
import type { Truck } from '../truck.ts'
import { air } from './air.ts'
import { deviceHistory, type Happening, type Sample, type SavedHistory } from './iosix/history.ts'
import { iosix } from './iosix/iosix.ts'
import { iosixDirect } from './iosix/iosixDirect.ts'
import { iosixUsb } from './iosix/iosixUsb.ts'
import { iosixWifi } from './iosix/iosixWifi.ts'
import { pt30 } from './pt30.ts'
import { framed } from './serial/framed.ts'
import { obdAdapter } from './serial/obdAdapter.ts'
import {
  addressOf,
  type Conversation,
  type PhoneNearby,
  type Protocol,
  type SetUp,
} from './serial/protocol.ts'

const MAKES = {
  IOSiX: iosix,
  'IOSiX Wi-Fi': iosixWifi,
  'Wi-Fi Direct': iosixDirect,
  USB: iosixUsb,
  PT30: pt30,
  'OBD-II': obdAdapter,
  J1939: framed,
}
export type Make = keyof typeof MAKES
export type EngineDevice = ReturnType<typeof engineDevice>
export type SavedDevice = { isPlugged: boolean; isInRange: boolean; history: SavedHistory }

const ANSWER_MS = 40
const RESTART_SECONDS = 4
const PERIODIC_SECONDS = 60
const COMMANDS_KEPT = 10_000

/** A device for the truck's diagnostic port. A new one isn't plugged in yet. */
export function engineDevice(make: Make, serial: string, truck: Truck, saved?: SavedDevice) {
  const state = reactive({ isPlugged: saved?.isPlugged ?? false, isInRange: saved?.isInRange ?? true })
  const history = deviceHistory(saved?.history)
  const setUp: SetUp = { firmware: '', seesSatellites: true, hearsEngine: true, clockAheadBy: 0 }
  const commands: string[] = []
  const packets = air((packet) => antenna.sends(packet))
  const isHeard = (): boolean => antenna.isHeard()
  const protocol: Protocol = MAKES[make]({
    serial,
    history,
    setUp,
    sample,
    isHeard,
    notify: packets.carry,
    took,
    restart,
  })
  setUp.firmware = protocol.firmware

  const antenna = protocol.antenna({
    linkBegins: beginAnew,
    written: (bytes) => conversation.written(bytes),
  })
  let conversation: Conversation = protocol.converse()
  // Counted by the truck's seconds, as a test may set the clock. Below 1 while the device restarts.
  let uptimeSeconds = 1
  let wasRunning = truck.state.ignition
  let periodicDueSecond = wasRunning ? 0 : Infinity

  function beginAnew(): void {
    packets.clear()
    conversation = protocol.converse()
  }

  function sample(): Sample {
    const { vin, ignition, speedKmh, rpm, engineHours, spot, ...engine } = toRaw(truck.state)
    const odometerKm = setUp.slipsToKm ?? engine.odometerKm
    const at = truck.now() + setUp.clockAheadBy
    const fix = { lat: spot.lat, lon: spot.lon, headingDegrees: truck.heading() }
    return {
      ...{ at, vin, ignition, engineHours },
      ...(setUp.hearsEngine ? { speedKmh, rpm, odometerKm } : { speedKmh: 0, rpm: 0, odometerKm: 0 }),
      uptimeSeconds,
      fix: setUp.seesSatellites ? fix : undefined,
    }
  }

  /** Notes a command from the phone and answers it a moment later, unless a new conversation has begun by then. */
  function took(command: string, answer: () => void): void {
    if (commands.push(command) > COMMANDS_KEPT) commands.shift()
    const askedIn = conversation
    setTimeout(() => conversation === askedIn && answer(), ANSWER_MS)
  }

  const note = (kind: Happening) => protocol.happened(kind, sample())

  function advertise(): void {
    if (state.isPlugged && state.isInRange && uptimeSeconds > 0) antenna.appears()
    else antenna.vanishes()
  }

  function restart(): void {
    uptimeSeconds = 1 - RESTART_SECONDS
    advertise()
  }

  function powerUp(): void {
    uptimeSeconds = 1
    wasRunning = truck.state.ignition
    periodicDueSecond = wasRunning ? 0 : Infinity
    note('power on')
    advertise()
  }

  /** Stores a record each minute while the engine runs, and a last one after it has stopped. */
  function watchEngine(): void {
    const { ignition } = truck.state
    if (ignition !== wasRunning) note(ignition ? 'engine on' : 'engine off')
    if (ignition && !wasRunning) periodicDueSecond = 0
    wasRunning = ignition
    if (uptimeSeconds < periodicDueSecond) return
    note('periodic')
    periodicDueSecond = ignition ? uptimeSeconds + PERIODIC_SECONDS : Infinity
  }

  truck.secondPassed.on(() => {
    if (!state.isPlugged || ++uptimeSeconds < 1) return
    if (uptimeSeconds === 1) powerUp()
    watchEngine()
    if (isHeard()) conversation.eachSecond()
  })

  function change(news: Partial<typeof state>): void {
    Object.assign(state, news)
    advertise()
  }

  return {
    ...{ make, serial, address: addressOf(serial), history, setUp, isHeard },
    state: state as Readonly<typeof state>,
    air: packets,
    /** The commands that phones have sent, such as `DELETE,104`. */
    commands: commands as readonly string[],
    /** Has the device say any text, between its own lines. */
    says: (text: string) => conversation.say(text),

    plugIn(): void {
      if (state.isPlugged) return
      state.isPlugged = true
      powerUp()
    },
    unplug: () => change({ isPlugged: false }),
    leavesRange: () => change({ isInRange: false }),
    comesInRange: () => change({ isInRange: true }),
    dropsLink: antenna.drops,

    /** The device is near this phone from now on. The phone before it isn't told: its app is gone. */
    meets(phone: PhoneNearby): void {
      antenna.meets(phone)
      beginAnew()
      advertise()
    },
    saved: (): SavedDevice => ({ ...state, history: history.saved() }),
  }
}
