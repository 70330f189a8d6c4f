import { markRaw } from 'vue'
import { setConfigSettingsStr } from '../../config/settings.ts'
import { concatTypedArrays, toHexVals } from '../../core/bytes/bytes.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { engineTuning } from '../../records/engine/engineTuning.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { bootloaderPass, endBootloaderPass, takeBootloaderReply } from '../bootloader/pass.ts'
import { bootloader } from '../bootloader/plan.ts'
import { SYNC } from '../connection/packet.ts'
import { noteProcessedResponse, type SerialFamily } from '../connection/serialState.ts'
import { forgetDeviceClock } from './deviceTime.ts'
import { takeRecords } from './history/store.ts'
import { cutPackets, DATA, type Found, STATUS } from './packets.ts'
import { forgetStatus, noteRunning, takeStatus } from './runStatus.ts'
import { takeDataPacket } from './values.ts'

/** A packet that isn't whole after this time never will be. */
const LONGEST_PACKET = 3 * SECOND
/** Bytes of a packet before its data, and after it. */
const HEAD = 4
const CHECKSUM = 2

const stream = record<{ unread: Uint8Array; waitsSince: number }>(() => ({
  unread: markRaw(new Uint8Array()),
  /** Since when these bytes wait for the rest of their packet. */
  waitsSince: 0,
}))

/** The J1939/J1708 device, as the link knows it. At each connection it goes through its bootloader first. */
export const framedDevice: SerialFamily = {
  begin() {
    keep(new Uint8Array())
    forgetDeviceClock()
    forgetStatus()
    obdData.protocol = 'j1939'
    void setConfigSettingsStr('OBD_PROTOCOL', 'j1939')
    void bootloaderPass()
  },
  end() {
    endBootloaderPass()
    forgetStatus()
  },
  hearBytes,
  takesRunCommand: () => !bootloader.isInBootloader,
}

function keep(bytes: Uint8Array): void {
  stream.unread = markRaw(bytes)
  stream.waitsSince = Date.now()
}

function hearBytes(bytes: Uint8Array): void {
  addToLog(`RX:${toHexVals(bytes)}`)
  const before = stream.unread
  const received = concatTypedArrays(before, bytes)
  if (received.length > 2 && received[0] !== SYNC)
    addToLog(`BAD PACKET (hProcessObdData): Invalid Sync Byte, "}" != ${received[0]}`)
  const { found, rest } = cutPackets(received, {
    isStale: before.length > 0 && isDue(stream.waitsSince, LONGEST_PACKET),
    recordCount: bootloader.isInBootloader ? undefined : engineTuning.HistoryRecordCount,
  })
  const stillWaits = before.length > 0 && rest.length === received.length
  if (stillWaits) stream.unread = markRaw(rest)
  else keep(rest)
  for (const one of found) dispatch(one)
}

function dispatch(found: Found): void {
  if ('records' in found) void takeRecords(found.records)
  else takePacket(found.packet)
}

function takePacket(packet: Uint8Array): void {
  const letter = packet[1]
  const isReport = letter === STATUS || letter === DATA
  if (bootloader.isInBootloader) {
    // A report that was still on its way when the device was called into its bootloader is no reply to that call.
    if (!isReport) takeBootloaderReply(packet)
    return
  }
  noteProcessedResponse()
  if (letter === STATUS) takeStatus(packet[2])
  else if (letter === DATA) {
    noteRunning()
    takeDataPacket(packet.subarray(HEAD, -CHECKSUM))
  }
}
