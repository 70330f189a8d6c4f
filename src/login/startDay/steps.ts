// Which steps the start of a day has, and where "Next" and "Previous" lead.

const STEPS = [
  'startmyday',
  'sd_certify',
  'routedetails',
  'sd_choosevehicle',
  'inspectionca',
  'inspection',
  'tinspection',
  'sd_manifest',
  'sd_ready',
] as const
export type StartDayStep = (typeof STEPS)[number]

/** Steps that are pages of the wizard. The others are questions, or pages of another part of the app. */
const SHOWN = ['startmyday', 'sd_choosevehicle', 'sd_manifest', 'sd_ready'] as const
export type ShownStep = (typeof SHOWN)[number]
export const isShown = (step: StartDayStep): step is ShownStep => SHOWN.some((shown) => shown === step)

export type Circumstances = {
  isPassengerBuild: boolean
  /** The phone can tell by the engine devices in range which truck is near. */
  findsTrucks: boolean
  isCanadian: boolean
  hasTrailer: boolean
  hasDocument: boolean
}

export function stepsOf(day: Circumstances): StartDayStep[] {
  const offered: Record<StartDayStep, boolean> = {
    startmyday: true,
    sd_certify: true,
    routedetails: day.isPassengerBuild,
    sd_choosevehicle: !day.isPassengerBuild && day.findsTrucks,
    inspectionca: day.isCanadian,
    inspection: !day.isCanadian,
    tinspection: !day.isCanadian && day.hasTrailer,
    sd_manifest: !day.isPassengerBuild && !day.hasDocument,
    sd_ready: true,
  }
  return STEPS.filter((step) => offered[step])
}

/**
 * Position of the next or previous step; the one after the last step ends the wizard. Steps that are `done` are skipped, but not
 * pages that the driver has seen: with Previous and Next he comes to them again.
 */
export function stepFrom(
  steps: readonly StartDayStep[],
  position: number,
  event: 'next' | 'previous',
  isDone: (step: StartDayStep) => boolean,
): number {
  if (event === 'previous')
    return Math.max(
      0,
      steps.findLastIndex((step, index) => index < position && isShown(step)),
    )
  const next = steps.findIndex((step, index) => index > position && (isShown(step) || !isDone(step)))
  return next < 0 ? steps.length : next
}
