/*
 * Plays a simulated day in which a driver reports how the defects of one trailer were mended, and
 * checks the log, the records the server received and the page on top. `afterInspections` puts two
 * pre-trip inspections in the log and opens the page for the second of them. Its `saves` tries to
 * leave the page and tells which page is then on top: 'fieldmaint' if it stayed, 'home' if it
 * closed.
 */
import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { refused } from '../../platform/tried.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { TRAILER_PRE_TRIP } from '../../records/log/elogRow.ts'
import { openFieldResolution } from './fieldResolution.ts'

/** Two trailers were inspected in one duty. */
async function afterInspections() {
  const day = await simulatedDay()
  const [starttime, time] = [todayMidnight(), Date.now()]
  // Both rows share status and start. The second ends a minute later, was inspected a second later
  // and has trailer 52 in place of 51.
  const inspections = [51, 52].map((inspectionassetid, place) =>
    newRow({
      status: TRAILER_PRE_TRIP,
      starttime,
      endtime: time + place * MINUTE,
      inspectiontime: String(time + place * SECOND),
      inspectionassetid,
      defects: '1',
    }),
  )
  await changeDay(starttime, () => ({ ...NO_CHANGE, inserts: inspections }))
  await pushPage('fieldmaint')
  const page = openFieldResolution({ mended: eLogData.elogInspItems[1].row })
  const saves = async (...answers: string[]) => {
    // The answers are given before the exit starts, because a failed save waits for its dialog.
    for (const answer of answers) day.driver.answers(answer)
    void page.exit()
    await day.time.passes(8 * SECOND)
    return topPage()
  }
  const inLog = () =>
    eLogData.elogInspItems.map(({ inspectionassetid, resolvedBy }) => [inspectionassetid, resolvedBy])
  return { ...day, ...page, saves, inLog }
}

test('only the trailer that was mended is marked so, in the log and at the carrier', async () => {
  const { form, saves, inLog, server } = await afterInspections()
  Object.assign(form, { resolution: 'New crank handle', resolvedBy: 'Ann Lee' })
  // Only the saving meets a full phone: the inspections are in the log by now, and the mock is
  // lifted before the second try.
  const full = vi.spyOn(db, 'transact').mockResolvedValue(refused('failed'))
  expect(await saves('Ok')).toBe('fieldmaint')
  full.mockRestore()

  // The form is not filled in again, so this also shows that the failed try kept what was typed.
  expect(await saves()).toBe('home')
  expect(inLog()).toEqual([
    [51, ''],
    [52, 'Ann Lee'],
  ])
  expect(server.holdings.received.vehicleRecords).toMatchObject([
    { TYPE: 6, ASSETID: 52, RESOLUTION: 'New crank handle', RESOLVEDBY: 'Ann Lee' },
  ])
})

test('an incomplete resolution stays on its page', async () => {
  const { errors, form, saves, inLog } = await afterInspections()
  // Without the outer spaces this has 9 characters, one too few. The mechanic's name is given, so
  // only one error may appear.
  Object.assign(form, { resolution: '  Mended it  ', resolvedBy: 'Ann Lee' })
  expect(await saves()).toBe('fieldmaint')
  expect(errors.value).toEqual({ resolution: 'Please write at least 10 characters.' })
  // The spaces are ignored for counting but stay in the field.
  expect(form.resolution).toBe('  Mended it  ')
  expect(inLog().map(([, resolvedBy]) => resolvedBy)).toEqual(['', ''])
})
