// The pop-up in which the driver changes his duty. It shows a town, which he may correct. Written by recording/.
import { record } from '../../core/record.ts'

export const dutyPopup = record(() => ({
  showSelectDuty: false,
  dutyChangeLocationCity: '',
  dutyChangeLocationState: '',
}))
