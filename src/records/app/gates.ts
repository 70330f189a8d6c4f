// What the start of the app waits for. Each gate is opened once a run, and is true from then on.
import { watch } from 'vue'
import { record } from '../../core/record.ts'

export const gates = record(() => ({
  /** The database is open, and the settings are loaded. */
  databaseReady: false,
  /** The login is over, and the driver's work may begin: the phone has his log, or has waited long enough for the server's. */
  deferredLogin: false,
  /** The driver has agreed to the terms of use. */
  deferredAgreement: false,
}))

type Gate = keyof typeof gates

export function openGate(gate: Gate): void {
  gates[gate] = true
}

export const gateOpened = (gate: Gate): Promise<void> =>
  new Promise((pass) => {
    if (gates[gate]) return pass()
    watch(
      () => gates[gate],
      () => pass(),
      { once: true, flush: 'sync' },
    )
  })
