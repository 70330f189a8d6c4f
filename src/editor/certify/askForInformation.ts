import { showPanel } from '../panels.ts'
import RequiredInformation from './RequiredInformation.vue'
import type { Wanted } from './requiredInformation.ts'

/** Opens the panel in which the driver enters what a log day lacks. */
export const askForInformation = (day: number, wanted: Wanted): Promise<void> =>
  showPanel({ view: RequiredInformation, props: { day, wanted } })
