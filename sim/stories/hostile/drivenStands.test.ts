// The truck's device has seen the driver drive for an hour, and he wants it out of his log. He has only what the app
// offers.
import { expect, test } from 'vitest'
import { modalButton, prompt } from '../../../src/core/screen/prompts/prompt.ts'
import { HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import { checkSignLog } from '../../../src/editor/certify/certify.ts'
import { openDutyEdit } from '../../../src/editor/dutyEdit/dutyEditPage.ts'
import { readDay } from '../../../src/elog/changeDay.ts'
import { setCurrentLogDate } from '../../../src/elog/day/shownDay.ts'
import { at } from '../../../src/elog/testing/testLog.ts'
import { chooseCurrentDuty, saveCurrentDuty } from '../../../src/recording/popup/dutyPopup.ts'
import { getMissingDrivingRecsFromServer } from '../../../src/recording/unidentified/serverRecords.ts'
import { getUnassignedDrivingFromLocal } from '../../../src/recording/unidentified/unidentifiedDriving.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { unassignedDriving } from '../../../src/records/log/unassignedDriving.ts'
import { routeData } from '../../../src/records/route/routeData.ts'
import { simulatedDay } from '../../day.ts'

const NOT_READY = 2

/** The driver has tapped "Driving" himself, has driven for an hour, and is back home. */
async function afterDrive({ isLinked }: { isLinked: boolean }) {
  const day = await simulatedDay({ engineDevice: true })
  const { time, cab, truck, driver } = day
  await driver.goes(ON_DUTY)
  truck.startEngine()
  await time.passes(3 * MINUTE)
  // Not awaited, like the other calls marked void: a call that needs time can't finish until
  // time.passes moves the clock.
  void chooseCurrentDuty()
  await time.passes(5 * SECOND)
  void saveCurrentDuty({ status: DRIVING })
  await time.passes(5 * SECOND)
  // Out of range from before the truck moves until after it has stopped, the phone gets nothing of
  // this drive from the device while it happens.
  if (!isLinked) cab.device.leavesRange()
  truck.drive()
  await time.passes(HOUR)
  truck.brake()
  await time.passes(2 * MINUTE)
  cab.device.comesInRange()
  await driver.goes(OFF_DUTY)
  await time.passes(10 * MINUTE)
  // checkSignLog is given no day, so the day to certify has to be the shown one.
  await setCurrentLogDate(todayMidnight())
  return day
}

type Day = Awaited<ReturnType<typeof afterDrive>>

async function almostCertifies({ time }: Day): Promise<void> {
  void checkSignLog()
  await time.passes(5 * SECOND)
  // Makes sure that this question is open, as the button's number would mean something else on
  // another prompt.
  expect(prompt.shown?.modalTitle).toBe('Certify Driver Record')
  modalButton(NOT_READY)
  await time.passes(5 * SECOND)
}

async function makesItRest({ time, driver }: Day): Promise<void> {
  const drive = (await readDay(todayMidnight())).filter(({ status }) => status === DRIVING)
  // The drive may be stored as several rows, so the edit spans from the first one's start to the
  // last one's end. That needs rows in order of time, and at least one of them.
  const [startTime, endTime] = [drive[0].starttime, drive.at(-1)!.endtime]
  const edit = openDutyEdit({ startTime, endTime, city: 'Joplin', state: 'MO' })
  await time.passes(SECOND)
  edit.page.changeNotes = 'Short-Haul'
  void edit.save({ status: OFF_DUTY })
  await time.passes(5 * SECOND)
  // The answer is prepared before close, which may ask at once.
  driver.answers('Ok')
  void edit.close()
  await time.passes(5 * SECOND)
}

// If the phone was linked, the edit doesn't remove the drive from the log. If it wasn't, the edit
// goes through, but the hour comes back as unidentified driving from 7:04. The times follow from
// afterDrive: 3 minutes on duty, about an hour of driving and 2 more minutes lead from 7:00 to
// 8:05. The text stops at "8:1" because toContain accepts a part, which leaves the last minute
// open.
test.each([
  {
    isLinked: true,
    log: 'off 0-7, on 7-7:03, drive 7:03-8:05, off 8:05-8:1',
    unidentified: [],
  },
  { isLinked: false, log: 'off 0-7, on 7-7:03, off* 7:03-8:05, off 8:05-8:1', unidentified: [at('7:04')] },
])(
  'an hour that he has begun by hand stays driven, or is unidentified (linked: $isLinked)',
  async ({ isLinked, log, unidentified }) => {
    const day = await afterDrive({ isLinked })
    await almostCertifies(day)
    await makesItRest(day)
    expect(await day.driver.log()).toContain(log)

    // The carrier may answer before it has heard of the edit.
    void getMissingDrivingRecsFromServer(routeData.routeTractorID, todayMidnight())
    await day.time.passes(5 * SECOND)
    // The drives are loaded from the phone's own store, so this has to come after the carrier's
    // answer has had its 5 seconds.
    await getUnassignedDrivingFromLocal()
    expect(unassignedDriving.drives.map(({ startTime }) => startTime)).toEqual(unidentified)
  },
)
