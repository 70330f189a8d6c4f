// The pop-up in which the driver changes his duty, with the town that he sees and may correct. Written by recording/.
import { record } from '../../core/record.ts'

export const dutyPopup = record(() => ({
  showSelectDuty: false,
  dutyChangeLocationCity: '',
  dutyChangeLocationState: '',
}))
