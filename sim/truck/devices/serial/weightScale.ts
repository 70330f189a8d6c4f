import { accessory, says } from './accessory.ts'

/** A scale that tells a connected phone the weight once a second. */
export function weightScale() {
  const state = { pounds: 1280 }
  return {
    state,
    ...accessory({
      ...{ address: '00:06:66:7B:12:08', name: 'RNBT-1208', paired: true },
      farEnd(line) {
        const weighing = setInterval(() => {
          if (line.isOpen()) says(line, `${state.pounds.toFixed(1)} lb\r`)
          else clearInterval(weighing)
        }, 1000)
        return () => undefined
      },
    }),
  }
}
