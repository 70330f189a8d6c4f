export type Air = ReturnType<typeof air>

type Mishap = 'lost' | 'repeated' | 'late'

/** Between a device and the phone. It carries every packet, once and in order, unless a test says otherwise. */
export function air(deliver: (packet: Uint8Array) => void) {
  const coming: Mishap[] = []
  let late: Uint8Array[] = []

  const next = (mishap: Mishap, packets: number) => void coming.push(...Array<Mishap>(packets).fill(mishap))

  const air = {
    losesNext: (packets = 1) => next('lost', packets),
    repeatsNext: (packets = 1) => next('repeated', packets),
    /** They come after the one that follows them. */
    delaysNext: (packets = 1) => next('late', packets),
    /** Lasting trouble: asked for each packet, it answers what becomes of it. */
    trouble: undefined as ((packet: Uint8Array) => Mishap | undefined) | undefined,

    carry(packet: Uint8Array): void {
      const mishap = coming.shift() ?? air.trouble?.(packet)
      if (mishap === 'late') late.push(packet)
      if (mishap === 'late' || mishap === 'lost') return
      for (const one of [packet, ...(mishap ? [packet] : []), ...late.splice(0)]) deliver(one)
    },
    /** What was under way ends with its connection. */
    clear(): void {
      late = []
    },
  }
  return air
}
