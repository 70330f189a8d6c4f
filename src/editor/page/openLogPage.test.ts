import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { setConfigSettingsStr } from '../../config/settings.ts'
import { SECOND } from '../../core/text/units.ts'
import { duty, IN_PERSONAL_CONVEYANCE } from '../../records/log/duty.ts'
import { routeData } from '../../records/route/routeData.ts'
import { goToElogEditPage } from '../logPage.ts'
import { openLogPage } from './openLogPage.ts'

test('a look at the log ends no personal conveyance, and makes a driver of whom nobody could ask', async () => {
  const { time } = await simulatedDay()
  void setConfigSettingsStr('HIDE_NON_CDL_MODE', 1)
  for (const isCoDriver of [false, true]) {
    duty.moveType = IN_PERSONAL_CONVEYANCE
    routeData.coDriverNotDriving = isCoDriver
    await goToElogEditPage()
    openLogPage({}).close()
    await time.passes(SECOND)
    expect(routeData.coDriverNotDriving).toBe(false)
    expect(duty.moveType === IN_PERSONAL_CONVEYANCE).toBe(!isCoDriver)
  }
})
