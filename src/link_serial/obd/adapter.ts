import type { SerialFamily } from '../connection/serialState.ts'

/** An ELM327 or STN adapter in the truck's OBD-II socket, as the link knows it. */
export const obdAdapter: SerialFamily = {
  begin: () => undefined,
  end: () => undefined,
  hearLine: () => undefined,
}
