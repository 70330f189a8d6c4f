import { reactive } from 'vue'
import { configNumber, setConfigSettingsStr } from '../../config/settings.ts'

const MOST_HOURS = 20

export function openDashCamSettings() {
  const page = reactive({
    recordVolume: configNumber('RECORDING_VOLUME') !== 0,
    hoursToKeep: Math.trunc(configNumber('RECORDING_HOURS_TO_KEEP')) as number | '',
  })

  /** Called whichever way the driver leaves the page. */
  async function store(): Promise<void> {
    const hours = Number(page.hoursToKeep)
    const isAllowed = hours >= 1 && hours <= MOST_HOURS
    await setConfigSettingsStr('RECORDING_VOLUME', page.recordVolume ? 1 : 0)
    await setConfigSettingsStr('RECORDING_HOURS_TO_KEEP', isAllowed ? Math.trunc(hours) : MOST_HOURS)
  }
  return { page, store }
}
