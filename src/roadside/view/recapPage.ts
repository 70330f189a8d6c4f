import { computed, reactive, shallowRef, watch } from 'vue'
import { usualBrightness } from '../../core/handset.ts'
import { headerHelp, headerStatus } from '../../core/screen/pages/headerStatus.ts'
import { SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { officersDays } from '../../eldfile/officersDays.ts'
import { logChanged } from '../../elog/changeDay.ts'
import { LOG_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { chosenSerialLength } from '../../link_wifi_ble/devices/nearDevices.ts'
import { allowDeviceWifi, holdOffDeviceWifi } from '../../link_wifi_ble/wifiTurns.ts'
import { getELDSummary } from '../../papers/summaries/daySummaries.ts'
import { phone } from '../../platform/phone.ts'
import { dayBegan } from '../../recording/day/midnight.ts'
import { summaryOf } from '../../records/log/eldSummaryObj.ts'
import { roadside } from '../../records/log/roadside.ts'
import { setPrintDays } from '../print/printPanel.ts'
import { setSendDefaults } from '../send/sendPanel.ts'
import { type DayRecord, recapOf } from './dayRecord.ts'

const { after, cancel } = ownTimers()
const STEP = 'next step to another day'

/** The officer's view. Its day is independent of the log page's. */
export function openRecapPage() {
  const page = reactive({ day: todayMidnight(), today: todayMidnight(), setLogDateDisable: false })
  /** Replaced as a whole, so that values of two days are never mixed. */
  const record = shallowRef<DayRecord>()

  async function refreshLogRecap(): Promise<void> {
    const read = await recapOf(page.day)
    if (read.day === page.day) record.value = read
  }

  const summary = () => summaryOf(page.day)
  const stops = [
    watch(() => page.day, refreshLogRecap, { immediate: true }),
    watch(summary, refreshLogRecap, { deep: true }),
    logChanged.on(({ day }) => day === page.day && refreshLogRecap()),
    dayBegan.on(() => {
      page.today = todayMidnight()
    }),
  ]
  void saveEldEdits('Entered Roadside Inspection', { type: LOG_EDIT }).then(refreshLogRecap)
  void getELDSummary()
  setSendDefaults(page.day)
  setPrintDays()
  // Last, as from here on the view counts as open.
  stops.push(takeOver())

  function step(days: 1 | -1): void {
    if (page.setLogDateDisable || mustWait('truck moves')) return
    page.setLogDateDisable = true
    after(STEP, SECOND, () => {
      page.setLogDateDisable = false
    })
    page.day = dayDelta(page.day, days)
  }

  return {
    page,
    record,
    recapLogIsBeginning: computed(() => page.day <= officersDays(page.today).firstDay),
    setPrevLogDate: () => step(-1),
    setNextLogDate: () => step(1),
    close(): void {
      cancel(STEP)
      for (const stop of stops) stop()
    },
  }
}

/** Prepares the phone for the officer: English, bright, and no way to other pages. Answers with the function that undoes it. */
function takeOver(): () => void {
  const header = { help: headerHelp.value, status: headerStatus.value }
  headerHelp.value = undefined
  headerStatus.value = undefined
  Object.assign(roadside, { startedRecap: true, hideEngineLine: true })
  void usualBrightness().then(phone.screen.setBrightness)
  if (chosenSerialLength() !== SERIAL_OF_SECOND_GENERATION) void holdOffDeviceWifi()
  return () => {
    allowDeviceWifi()
    headerHelp.value = header.help
    headerStatus.value = header.status
    Object.assign(roadside, { startedRecap: false, hideEngineLine: false })
  }
}

/** Characters of its serial number. Only an older device's Wi-Fi is left while the officer has the phone. */
const SERIAL_OF_SECOND_GENERATION = 12
