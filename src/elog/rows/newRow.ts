import { setToMidnightTz } from '../../core/time/clock.ts'
import { type NewElogRow, RECORDED } from '../../records/log/elogRow.ts'
import { UNHEARD } from './heard.ts'

type Given = Partial<NewElogRow> & Pick<NewElogRow, 'status' | 'starttime' | 'endtime'>

/** The `timezone` of a new row, until `changeDay` writes the real one. */
export const NO_ZONE = 99

const EMPTY = {
  // `changeDay` writes the driver and the time zone.
  peopleid: -1,
  timezone: NO_ZONE,
  eventstatus: RECORDED,
  lat: null,
  lon: null,
  uploaded: UNHEARD,
  city: null,
  state: null,
  inspectiontime: null,
  defects: null,
  violation: null,
  reason: '',
  odometer: null,
  assetid: null,
  inspectionassetid: null,
  resolvedby: null,
  resolution: null,
  parts: null,
  forceoff: 0,
  authority: '',
  driveodomedit: 0,
  citydist: null,
}

/** A row for a plan to insert. A row without a position gets the last known one when it is stored. */
export const newRow = (given: Given): NewElogRow => ({
  ...EMPTY,
  logdate: setToMidnightTz(given.starttime),
  ...given,
})
