// What the carrier sends its drivers out for, in the order of the day.
import { build } from '../../../src/core/build.ts'
import type { RoadName } from '../../truck/roads.ts'
import type { Driver } from '../company.ts'
import { staysOn } from '../firstLogs.ts'
import { BORDER, CUSTOMER, PLACES, type PlaceName, SOURCE, type Stay, YARD } from '../places.ts'

const stay = (place: PlaceName, arrives: string, leaves: string): Stay => ({ place, arrives, leaves })

/**
 * The stops along the roads that the simulated truck drives: a yard, customers, the farms between them, a border. The
 * place where the truck sets out isn't listed: the phone itself takes the place where it is first seen as the start of
 * the route.
 */
const ROAD_TRIPS: Record<RoadName, Stay[]> = {
  'Joplin to Saint Louis': [
    stay('crossDock', '05:45', '06:15'),
    stay('feeders', '06:30', '07:00'),
    stay('grocer', '07:30', '08:30'),
    stay('hayBarn', '09:00', '09:20'),
    stay('lumber', '10:30', '11:30'),
    stay('stockyard', '11:45', '12:15'),
    stay('coldStore', '13:30', '14:30'),
  ],
  'Toledo to London, over the border': [
    stay('cannery', '07:00', '07:45'),
    stay('customs', '08:45', '09:00'),
    stay('beetFarm', '10:00', '10:30'),
    stay('dairy', '12:00', '13:00'),
  ],
}

const isOf =
  (...kinds: number[]) =>
  ({ place }: Stay) =>
    kinds.includes(PLACES[place].JobLocationBased)

/** An agriculture driver fetches from the farms, the others serve the customers. */
export const staysAlong = (road: RoadName): Stay[] =>
  ROAD_TRIPS[road].filter(build.agriculture ? isOf(SOURCE, BORDER) : isOf(YARD, CUSTOMER, BORDER))

/** The driver's stops along a road, or else on his usual day. A short-haul driver reports at his terminal first. */
export function staysOf({ drives, home }: Driver, road?: RoadName): Stay[] {
  if (build.agriculture) return staysAlong(road ?? 'Joplin to Saint Louis')
  const freight = road ? staysAlong(road) : staysOn(drives)
  return isShortHaul() ? [stay(home, '05:30', '06:00'), ...freight.filter(isOf(CUSTOMER, BORDER))] : freight
}

export const isShortHaul = () =>
  [build.ogm, build.shortHaulDriver, build.construction, build.waste, build.passenger].includes(1)
