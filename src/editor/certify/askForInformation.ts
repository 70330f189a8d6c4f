import { showPanel } from '../panels.ts'
import RequiredInformation from './RequiredInformation.vue'
import type { Wanted } from './requiredInformation.ts'

/** Asks the driver for what the carrier requires of a log day: odometer, truck or document. */
export const askForInformation = (day: number, wanted: Wanted): Promise<void> =>
  showPanel({ view: RequiredInformation, props: { day, wanted } })
