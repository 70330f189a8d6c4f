/*
 * Changes the driver's operating zone, from the tap to the next step of the set-up. The present
 * place is looked up first and offered in the question; after a yes, a log event, the setting and
 * the profile are written in turn. The question comes back until the place is long enough or the
 * driver declines, and nothing is stored before that.
 */
import { chosenCycle } from '../../../config/facts/ruleChoices.ts'
import { configNumber, setConfigSettingsStr } from '../../../config/settings.ts'
import { CANADIAN_RULES, cycleListLimits, cycleName, opZone, US_RULES } from '../../../core/cycles.ts'
import { topPage } from '../../../core/screen/pages/pageStack.ts'
import { showMessage } from '../../../core/screen/prompts/messages.ts'
import { modalShowMessage } from '../../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../../core/text/units.ts'
import { wait } from '../../../core/time/timers.ts'
import { zoneEvent } from '../../../elog/events/seqEvents.ts'
import { addSeqEvent } from '../../../elog/events/sequence.ts'
import { text } from '../../../i18n/text.ts'
import { nameLocation } from '../../../places/locationText.ts'
import { lte } from '../../../records/carrier/lte.ts'
import { lastPosition } from '../../../records/route/lastPosition.ts'
import { doneQuickStart } from '../doneQuickStart.ts'
import { nextQuickStartStep } from '../walk.ts'

export const ZONE_PAGE = 'qs_opzone'

export type OperatingZone = 1 | 2 | 3
const IN_THE_US = 3

/** The driver has tapped another operating zone. It counts once he has confirmed it and told where he is. */
export async function checkOperatingZoneChange(zone: OperatingZone): Promise<void> {
  // A tap on the zone in force asks nothing and writes no event.
  if (zone === configNumber('OPERATING_ZONE')) return
  const entered = await askForZone(zone, { location: await locationText(), comment: '' })
  if (!entered) return
  // The event comes first: if writing it fails, setting and profile keep the old zone.
  await addSeqEvent(zoneEvent({ zone, ...entered }))
  await setConfigSettingsStr('OPERATING_ZONE', zone)
  lte.operatingZone = zone
  // By now the driver may be on another page, and must not be moved on from there.
  if (topPage() === ZONE_PAGE) void nextQuickStartStep(doneQuickStart)
}

type Entered = { location: string; comment: string }

/** Undefined if the driver cancels. */
async function askForZone(zone: OperatingZone, { location, comment }: Entered): Promise<Entered | undefined> {
  const { button, inputFld1, inputFld2 } = await modalShowMessage({
    title: 'CHANGE OPERATING ZONE',
    msg: questionFor(zone),
    buttons: ['Yes', 'No'],
    inputFld1: { inputLabel: 'Location', inputFld: location },
    inputFld2: { inputLabel: 'Comment', inputFld: comment },
    showLessLink: true,
  })
  if (button !== 1) return undefined
  const entered = { location: inputFld1.trim(), comment: inputFld2 }
  if (entered.location.length >= 5) return entered
  await showMessage('The Location field must be 5 or more characters.', 'INPUT ERROR', 'Ok')
  // The typed texts are handed on, so the driver corrects his entry instead of starting over. ' NT
  // ' is trimmed to two characters and comes back as 'NT'.
  return askForZone(zone, entered)
}

const INDENT = '&nbsp;&nbsp;&nbsp;'

function questionFor(zone: OperatingZone): string {
  // Zones 1 and 2 go with the Canadian cycle, zone 3 with the US one. With cycle 0 the limitations
  // are looked up at -1, which finds nothing and leaves an empty line.
  const cycle = chosenCycle(zone === IN_THE_US ? US_RULES : CANADIAN_RULES)
  return [
    `${text('You have selected Operating Zone')}${zone === IN_THE_US ? '' : ':'}`,
    `${INDENT}"${opZone[zone - 1]}"`,
    text('with cycle list'),
    `${INDENT}"${cycleName(cycle) ?? ''}"`,
    '',
    text('Limitations:'),
    cycleListLimits[cycle - 1] ?? '',
    '',
    text('Would you like to change the Operating Zone?'),
  ].join('<br>')
}

/** The name of the present place. If the server is slow, the field stays empty, and the driver types it. */
async function locationText(): Promise<string> {
  // After three seconds `wait` ends the race without a place, and the text is empty.
  const place = await Promise.race([nameLocation(lastPosition.lat, lastPosition.lon), wait(3 * SECOND)])
  return place?.direction ?? ''
}
