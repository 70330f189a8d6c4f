// Steps of "Start My Day" that aren't pages of the wizard: questions, the inspection and the certification.
import { watch } from 'vue'
import { isPageOpen, pushPage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { isEmpty } from '../../core/text/texts.ts'
import { SECOND } from '../../core/text/units.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import type { CanadianInspectionOptions } from '../../inspection/canadian/canadianInspection.ts'
import type { UsInspectionOptions } from '../../inspection/us/usInspection.ts'
import { pending } from '../../platform/pending.ts'
import { routeData } from '../../records/route/routeData.ts'
import { certifyYesterday } from './certifyYesterday.ts'
import type { Outcome } from './outcome.ts'
import type { ShownStep, StartDayStep } from './steps.ts'

export const ACTS: Record<Exclude<StartDayStep, ShownStep>, () => Promise<Outcome>> = {
  sd_certify: certifyYesterday,
  routedetails: fillManifest,
  inspectionca: () => inspect('inspectionca', { preTripOnly: true }),
  inspection: () => inspect('inspection', { truckOnlyPreTrip: true }),
  tinspection: inspectTrailer,
}

export const isManifestDone = () => !isEmpty(routeData.routeTrackingID) && routeData.routeTractorID > 0

async function fillManifest(): Promise<Outcome> {
  const { promise: closed, settle } = pending<void>()
  await pushPage('routedetails')
  const stop = watch(
    () => isPageOpen('routedetails'),
    (isOpen) => isOpen || settle(),
    { immediate: true },
  )
  await closed
  stop()
  return isManifestDone() ? 'done' : 'go on'
}

async function inspect(
  page: 'inspection' | 'inspectionca',
  only: Partial<UsInspectionOptions & CanadianInspectionOptions>,
): Promise<Outcome> {
  const { promise, settle } = pending<0 | 1>()
  const inspTime = Math.floor(Date.now() / SECOND) * SECOND
  await pushPage(page, { title: 'DVIR', inspTime, doneInspection: settle, ...only })
  // The page's code couldn't be loaded.
  if (!isPageOpen(page)) return 'stay'
  return (await promise) ? 'done' : 'go on'
}

const [YES, NO] = [1, 2]

async function inspectTrailer(): Promise<Outcome> {
  const question = 'Do you need to inspect your trailer?'
  const answer = await confirmMessage(question, 'INSPECT TRAILER', ['Yes', 'No'])
  if (answer === YES) return inspect('inspection', { trailerOnlyPreTrip: true })
  if (answer !== NO) return 'stay'
  void saveEldEdits('User chose to skip trailer inspection in Quick Setup', { type: AUDIT_NOTE })
  return 'declined'
}
