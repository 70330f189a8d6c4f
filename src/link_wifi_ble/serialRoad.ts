/** The link over Bluetooth serial. `link_serial/`, which this folder can't import, hands it over as it starts. */
export type SerialRoad = {
  /** Keeps the link up from then on. A second call does no harm. */
  start(): unknown
  stop(): void
  /** Picks the truck's device among the phone's and connects it, unless one is connected. */
  connectAdapter(wish?: { byTap: boolean }): Promise<void>
  /** Asks the adapter for the truck's speed at once. */
  askSpeed(): void
}

const road: { link?: SerialRoad } = {}

export function useSerialRoad(link: SerialRoad): void {
  road.link = link
}

export const serialRoad = () => road.link
