export type HomeTimeZone = {
  ID: number
  name: string
  shortname: string
  abbrevname: string
  /** Hours, negative west of UTC. */
  standardOffset: number
  noDst: boolean
  /** The code of this zone in the setting `HOME_TIMEZONE`. It looks like an offset, but is none. */
  tzSetting: number
}

/** The value of `HOME_TIMEZONE` until the driver has chosen a zone. */
export const NOT_CHOSEN = 9999

const zone = (
  ID: number,
  name: string,
  [shortname, abbrevname]: [string, string],
  standardOffset: number,
  tzSetting: number,
): HomeTimeZone => ({ ID, name, shortname, abbrevname, standardOffset, noDst: false, tzSetting })

/** The zones in which a driver's home terminal can lie. */
export const timezoneList: HomeTimeZone[] = [
  zone(1, 'AST - Atlantic Time (Canada)', ['Atlantic', 'Atl'], -4, -3),
  zone(2, 'EST - Eastern Time (US & Canada)', ['Eastern', 'Est'], -5, -4),
  zone(3, 'CST - Central Time (US & Canada)', ['Central', 'Cen'], -6, -5),
  zone(4, 'MST - Mountain Time (US & Canada)', ['Mountain', 'Mtn'], -7, -6),
  zone(5, 'PST - Pacific Time (US & Canada)', ['Pacific', 'Pac'], -8, -7),
  { ...zone(6, 'MST - Arizona', ['Arizona', 'AZ'], -7, -8), noDst: true },
]

export const timeZoneOf = (tzSetting: number) => timezoneList.find((zone) => zone.tzSetting === tzSetting)
