// The known faults of the device's firmware. A version is a number, or a text with "B" in it on a V5 device.

/** These versions missed the 29th of February 2020, and have been a day behind since. */
export const missesLeapDay = (version: string) => Number(version) >= 110 && Number(version) <= 307

export const swapsSpeedAndRpm = (version: string) => Number(version) >= 1 && Number(version) <= 107

/** A version as the rest of the app knows it: a number, if it is one. */
export const asVersion = (text: string) => (/^\d+$/.test(text) ? Number(text) : text)

export const isKnownVersion = (version: string) =>
  version.includes('B') || (Number(version) >= 0 && Number(version) <= 1000)
