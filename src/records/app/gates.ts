// What the start-up waits for. Whoever settles a matter opens its gate, once a run.
import { watch } from 'vue'
import { record } from '../../core/record.ts'

export const gates = record(() => ({
  /** The database is open, and the settings are there. */
  logOpened: false,
  /** The driver's sign-in is settled. */
  deferredLogin: false,
  /** The terms of use are agreed to. */
  deferredAgreement: false,
}))

type Gate = keyof typeof gates

export function openGate(gate: Gate): void {
  gates[gate] = true
}

/** Resolves when the gate is open; at once when it is already. */
export const gateOpened = (gate: Gate): Promise<void> =>
  new Promise((pass) => {
    if (gates[gate]) return pass()
    watch(
      () => gates[gate],
      () => pass(),
      { once: true, flush: 'sync' },
    )
  })
