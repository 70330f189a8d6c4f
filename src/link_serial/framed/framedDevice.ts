import { notBuilt } from '../../core/notBuilt.ts'
import type { SerialFamily } from '../connection/serialState.ts'

/** The J1939/J1708 device, as the link knows it. */
export const framedDevice: SerialFamily = {
  begin: () => notBuilt('the bootloader pass of the framed device'),
  end: () => undefined,
  hearBytes: () => notBuilt('hProcessObdData'),
  takesRunCommand: () => false,
}
