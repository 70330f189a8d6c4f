// The text link to an old device, over the device's own Wi-Fi or in a Wi-Fi Direct group of the phone.
import { markRaw } from 'vue'
import { record } from '../../core/record.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { beginDeviceRecords } from '../../engine/deviceText.ts'
import { deviceTalk } from '../../records/engine/deviceTalk.ts'
import { linkEnded, linkOpened } from '../../records/engine/engineHeard.ts'
import { engineLink, IOSIX } from '../../records/engine/engineLink.ts'
import { forgetEngineValues } from '../ble/afterLoss.ts'
import { openTextSocket, type TextSocket } from './textSocket.ts'

/** After so many ms the device is asked about itself: some phones need its Wi-Fi to themselves for a while. */
type Questions = { DEBUG: number; INFO: number }

export function textLink(road: 'access point' | 'Wi-Fi Direct') {
  const { after, cancel } = ownTimers()
  const link = record<{ socket?: TextSocket; openings: number }>(() => ({ openings: 0 }))

  /** False if the device can't be reached, or the link was closed meanwhile. */
  async function open(host: string, serial: string, questions: Questions): Promise<boolean> {
    void close()
    const { openings } = link
    const socket = await openTextSocket(road, host, serial, lose)
    if (!socket) return false
    if (openings !== link.openings) {
      void socket.close()
      return false
    }
    link.socket = markRaw(socket)
    noteOpening(road)
    after('INFO', questions.INFO, () => socket.line.write('INFO'))
    after('DEBUG', questions.DEBUG, () => {
      deviceTalk.iOSixDebugResponse = ''
      void socket.line.write('DEBUG')
    })
    return true
  }

  function lose(): void {
    void close()
    forgetEngineValues()
  }

  async function close(): Promise<void> {
    const { socket } = link
    link.openings++
    link.socket = undefined
    cancel('INFO')
    cancel('DEBUG')
    linkEnded(road)
    await socket?.close()
  }

  return { open, close }
}

export function noteOpening(road: 'access point' | 'Wi-Fi Direct'): void {
  beginDeviceRecords()
  linkOpened(road)
  engineLink.pluginDeviceType = IOSIX
}
