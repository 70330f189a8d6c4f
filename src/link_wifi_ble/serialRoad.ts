/** The devices over Bluetooth serial are a folder of their own, above this one: it hands its link over as it starts. */
export type SerialRoad = {
  /** Keeps the link up from then on. May be called at any time, and again. */
  start(): unknown
  stop(): void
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
