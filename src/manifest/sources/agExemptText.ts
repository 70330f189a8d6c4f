import { notBuilt } from '../../core/notBuilt.ts'

/** How the driver stands to the agriculture exemption, in words. */
export function generateAgExemptStr(): string {
  notBuilt('generateAgExemptStr')
  return ''
}
