/*
 * Makes a first-generation Wi-Fi device reachable at a fixed address inside a phone's own group as
 * well. The antenna supplies the phone and the text link, and a `SETUP` command supplies the
 * group's name and passphrase. When these agree with the phone's current group, `join` enters the
 * link among the phone's socket hosts; `leave` takes it out. This state belongs to the device, so
 * a new conversation still knows the group.
 */
import type { GroupRecord } from '../../../../src/platform/links/wifi.ts'
import type { FarEnd } from '../../../phone/line.ts'
import {
  type Conversation,
  type Ears,
  type Hardware,
  type PhoneNearby,
  type Protocol,
  wholeCommands,
} from '../serial/protocol.ts'
import type { accessPoint } from './accessPoint.ts'
import { iosixWifi } from './iosixWifi.ts'

const ADDRESS = '192.168.49.87'
const HOST = `${ADDRESS}:23`

/** A first-generation device that can join a phone's Wi-Fi Direct group. The phone invites it over the device's Wi-Fi. */
export function iosixDirect(hardware: Hardware): Protocol {
  const base = iosixWifi(hardware)
  let phone: PhoneNearby | undefined
  let textLink: FarEnd | undefined
  let told: GroupRecord | undefined

  const isInGroup = () => phone?.sockets?.hosts[HOST] !== undefined
  function leave(): void {
    delete phone?.sockets?.hosts[HOST]
  }
  function join(): void {
    const group = phone?.wifiDirect?.group
    // The phone's group must exist now and match in both values. On a mismatch nothing is entered,
    // and an entry that is already there stays.
    const isThere = told && group && group.ssid === told.ssid && group.passphrase === told.passphrase
    if (isThere && phone?.sockets && textLink) phone.sockets.hosts[HOST] = textLink
  }

  function antenna(ears: Ears) {
    const own = base.antenna(ears) as ReturnType<ReturnType<typeof accessPoint>>
    ;({ textLink } = own)
    return {
      ...own,
      meets(nearby: PhoneNearby) {
        phone = nearby
        // Losing the group removes the address at once. A group that comes up is joined only at
        // `INFO` or when the device appears again.
        phone.wifiDirect?.onConnected((isUp) => isUp || leave())
        own.meets(nearby)
      },
      appears() {
        own.appears()
        join()
      },
      vanishes() {
        leave()
        own.vanishes()
      },
    }
  }

  function converse(): Conversation {
    const conversation = base.converse()

    function tellAddress(): void {
      join()
      conversation.say(`DEBUG: Station ${isInGroup() ? `HAS IP ${ADDRESS}` : 'NO AP FOUND'}\r\n`)
    }
    function hear(command: string): void {
      // The name ends at the first comma, but the passphrase may contain some: `SETUP,cab,a,b`
      // gives `cab` and `a,b`.
      const [, ssid, passphrase] = /^SETUP,([^,]+),(.+)$/.exec(command) ?? []
      if (ssid) told = { ssid, passphrase }
      if (command === 'INFO' && told) hardware.took('INFO', tellAddress)
    }
    const hearBytes = wholeCommands(hear)
    return {
      ...conversation,
      written(bytes) {
        // Both listeners get the same bytes. The common talk ignores `SETUP` with its two commas,
        // but gives its own answer to `INFO`.
        hearBytes(bytes)
        conversation.written(bytes)
      },
    }
  }
  return { ...base, antenna, converse }
}
