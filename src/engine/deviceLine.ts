import { signal } from '../core/signal.ts'

/** One connection to an engine device, from its opening to its end. The links make one; answers go back over it. */
export type DeviceLine = {
  road: 'access point' | 'Wi-Fi Direct' | 'Bluetooth LE' | 'USB'
  /** A command without its line end and framing; to a PT30 the text as it stands, in one write. False when it didn't go out. */
  write(command: string): Promise<boolean>
}

/** A live record came over the line: the device is well. */
export const liveRecordCame = signal<DeviceLine>()

/** What the engine asks of the links above it, by the name of what they do then. */
export type LinkWish =
  | 'startOBD'
  | 'restartLink'
  | 'iOSixReset'
  | 'startIoSixConnection'
  | 'disconnectBLE'
  | 'closeObd'
  | 'closeIOSixSocket'
  | 'removeGroup'
  | 'startIoSixConnectTimer'
  | 'askSpeed'

export const linkWished = signal<LinkWish>()

/** A data stream of the device is to be switched: `toggleELDFeatures`. */
export const streamWished = signal<{ idx: number; on: boolean }>()
