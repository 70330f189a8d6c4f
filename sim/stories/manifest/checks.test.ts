// At a stop he is given a check, and its number stands among that day's shipping documents.
import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { dayIn, signsIn, signsOut } from '../../rounds/telling.ts'
import { passes } from '../../rounds/week.ts'

// At noon he signs in again at once and stays signed in over midnight. In the other cases he signs
// in only the next morning, and when he lends his phone, Renee has used it in between.
test.each(['in the evening', 'at noon', 'to lend his phone'])(
  'who signs out %s doesn’t find yesterday’s check among the documents of the new day',
  async (why) => {
    const week = await dayIn('plain')
    const today = todayMidnight()
    // Takes a moment and turns it into the span from now that the clock wants.
    const sleeps = (until: number) => week.time.sleeps(until - Date.now())
    const atCarrier = (day: number) => week.carrier.holdings.days[week.driver.id][day].ROUTETRACKINGID
    Object.assign(week.app.routeData, { routeTrackingID: 'BOL 48213' })
    await week.app.saveRouteDetails()
    const { addShippingDocument } = await import('../../../src/papers/shippingDocument.ts')
    await addShippingDocument(today, '10442')
    await passes(week, 10 * MINUTE)
    await signsOut(week)
    if (why === 'at noon') await signsIn(week)
    if (why === 'to lend his phone') {
      await signsIn(week, week.carrier.driver('Renee'))
      await signsOut(week)
    }
    sleeps(dayDelta(today, 1) + 6 * HOUR)
    if (why === 'at noon') await passes(week, 2 * MINUTE)
    else await signsIn(week)
    // Saving sends the documents that the phone holds for the new day, so a check left over from
    // yesterday would show at the carrier.
    await week.app.saveRouteDetails()
    await passes(week, 5 * MINUTE)
    // todayMidnight() now means the next day: the old day keeps its check, the new one has the
    // bill alone.
    expect([today, todayMidnight()].map(atCarrier)).toEqual(['BOL 48213, 10442', 'BOL 48213'])
    expect(week.app.routeData.routeTrackingID).toBe('BOL 48213')
  },
)
