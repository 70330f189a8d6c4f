import { showPanel } from '../panels.ts'
import RequiredInformation from './RequiredInformation.vue'

export type Wanted = {
  odometer?: boolean
  truck?: boolean
  document?: boolean
  /** Where the day has violations, the driver confirms that he has reviewed them. */
  review?: boolean
  /** What goes on once it is entered. */
  completed?: () => void
}

/** Opens the panel in which the driver enters what a log day lacks. */
export const askForInformation = (day: number, wanted: Wanted): Promise<void> =>
  showPanel({ view: RequiredInformation, props: { day, wanted } })
