/** The road to one family of engine devices. Start and stop may be called at any time, and again. */
export type EngineLink = { start(): unknown; stop(): void; isUp(): boolean }

/** The devices over Bluetooth serial are a folder of their own, above this one: it hands its link over as it starts. */
export type SerialRoad = EngineLink & {
  /** Picks the truck's device among the phone's and connects it, unless one is connected. */
  checkBlueTooth(wish?: { byTap: boolean }): Promise<void>
  /** Has an adapter tell the truck's speed at once. */
  askSpeed(): void
}

const road: { link?: SerialRoad } = {}

export function useSerialRoad(link: SerialRoad): void {
  road.link = link
}

export const serialRoad = () => road.link
