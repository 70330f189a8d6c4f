// Six hauls of the agricultural exemption, 49 CFR 395.1(k), that a driver's day can be like.

type Place = readonly [x: number, y: number]

/**
 * One lettered point of a haul. The wizard asks for a location for each, and passes `fullEmpty` on
 * unchanged to the stop that it makes, so a wrong digit here gives the driver's day a source of
 * the wrong kind.
 */
export type PatternStop = {
  /** 1: the commodity's origin, around which the exemption holds. */
  fullEmpty: 0 | 1
  /**
   * In units of the sheet: x from 0 to 320, y from 0 to 200.
   */
  at: Place
}

/** A haul, drawn on a sheet of `SHEET`. */
export type RoutePattern = {
  title: string
  /**
   * One text for each drive between neighbouring stops, so one fewer than there are stops: four
   * stops, A to D, have three.
   */
  legs: string[]
  /** A to D, in the order of the day. */
  stops: PatternStop[]
  /** The truck's way, if it leads to more than the stops. */
  way?: Place[]
  /** The circles within 150 air miles of a source. */
  radii: { center: Place; radius: number }[]
}

/**
 * Places and radii are measured in these units. Each circle below fits in whole: the one around
 * (245, 125) with radius 68 reaches x = 313 and y = 193.
 */
export const SHEET = { width: 320, height: 200 }

/**
 * Holds for indexes 0 to 3. A fifth stop would get undefined, so a longer pattern needs more
 * letters here first.
 */
export const letterOf = (index: number) => 'ABCD'[index]

/**
 * The drawings have to agree with their texts. In the first, B lies about 78 from the source,
 * inside the radius of 86; in the second it lies 178 away, outside. A circle's center need not be
 * a stop: in the third, (100, 100) lies between the two origins, so that one circle serves both.
 * The order of `stops` counts too, as the wizard gives them their hours by it. The wizard's tests
 * pick patterns by their index, so a new one is best put at the end.
 */
export const ROUTE_PATTERNS: RoutePattern[] = [
  {
    title: '395.1 (k) Enoute Empty to Source',
    legs: [
      'A to B: You come empty from outside the radius and load at the source (A). You are exempt inside the radius, also on the way to a destination (B) within 150 air miles of the source.',
    ],
    stops: [
      { fullEmpty: 1, at: [190, 110] },
      { fullEmpty: 0, at: [245, 55] },
    ],
    way: [
      [20, 50],
      [190, 110],
      [245, 55],
    ],
    radii: [{ center: [190, 110], radius: 86 }],
  },
  {
    title: '395.1 (k) Agricultural Commoditities to Market',
    legs: [
      'A to B: You load at the source (A) and drive to a destination (B) beyond the 150 air-mile radius. You are exempt inside the radius; outside it the hours-of-service rules apply.',
    ],
    stops: [
      { fullEmpty: 1, at: [100, 100] },
      { fullEmpty: 0, at: [278, 100] },
    ],
    radii: [{ center: [100, 100], radius: 86 }],
  },
  {
    title: '395.1 (k) Return Empty from Delivery',
    legs: [
      'A to B: You load at the source (A) and deliver outside the radius (B).',
      'B to C: You return empty towards the source (C). Outside the radius the hours-of-service rules apply; inside it you are exempt again.',
    ],
    stops: [
      { fullEmpty: 1, at: [100, 65] },
      { fullEmpty: 0, at: [278, 100] },
      { fullEmpty: 1, at: [100, 140] },
    ],
    radii: [{ center: [100, 100], radius: 90 }],
  },
  {
    title: '395.1 (k) Starting a New Trip Without Returning to Original Source',
    legs: [
      'A to B: You load at the source (A) and deliver outside the radius (B).',
      'B to C: A new trip begins, empty to the next pickup (C). Outside its radius the hours-of-service rules apply; inside it you are exempt on the way to the pickup.',
    ],
    stops: [
      { fullEmpty: 1, at: [75, 125] },
      { fullEmpty: 0, at: [160, 35] },
      { fullEmpty: 1, at: [245, 125] },
    ],
    radii: [
      { center: [75, 125], radius: 68 },
      { center: [245, 125], radius: 68 },
    ],
  },
  {
    title: '395.1 (k) Agricultural Commoditities to Market (Multiple Sources)',
    legs: [
      'A to B: You load at the origin source (A), and more at a second pickup (B). You are exempt inside the radius of the origin source; outside it the hours-of-service rules apply.',
    ],
    stops: [
      { fullEmpty: 1, at: [100, 125] },
      { fullEmpty: 0, at: [135, 55] },
    ],
    way: [
      [100, 125],
      [135, 55],
      [300, 95],
    ],
    radii: [{ center: [100, 110], radius: 86 }],
  },
  {
    title: '395.1 (k) Start Day with Non-Exempt Load Followed By Exempt Load',
    legs: [
      'A to B: You pick up a non-exempt load (A) and drop it off (B). You are not exempt.',
      'B to C: After the drop-off you are exempt while you travel inside the radius to the pickup (C).',
      'C to D: You load within 150 air miles of the source. You are exempt inside the radius; outside it the hours-of-service rules apply.',
    ],
    stops: [
      { fullEmpty: 0, at: [45, 150] },
      { fullEmpty: 0, at: [65, 45] },
      { fullEmpty: 1, at: [190, 115] },
      { fullEmpty: 0, at: [278, 40] },
    ],
    radii: [{ center: [190, 115], radius: 78 }],
  },
]
