export type Air = ReturnType<typeof air>

type Mishap = 'lost' | 'repeated' | 'late'

/** The air between a device and the phone. It carries every packet once and in order, unless a test wants it otherwise. */
export function air(deliver: (packet: Uint8Array) => void) {
  const coming: Mishap[] = []
  let late: Uint8Array[] = []

  const next = (mishap: Mishap, packets: number) => void coming.push(...Array<Mishap>(packets).fill(mishap))

  const air = {
    losesNext: (packets = 1) => next('lost', packets),
    repeatsNext: (packets = 1) => next('repeated', packets),
    /** The next packets arrive after the one that follows them. */
    delaysNext: (packets = 1) => next('late', packets),
    /** For lasting trouble: called with each packet, it returns what becomes of that. */
    trouble: undefined as ((packet: Uint8Array) => Mishap | undefined) | undefined,

    carry(packet: Uint8Array): void {
      const mishap = coming.shift() ?? air.trouble?.(packet)
      if (mishap === 'late') late.push(packet)
      if (mishap === 'late' || mishap === 'lost') return
      for (const one of [packet, ...(mishap ? [packet] : []), ...late.splice(0)]) deliver(one)
    },
    /** Call when a connection ends: packets that are late never arrive. */
    clear(): void {
      late = []
    },
  }
  return air
}
