import { timeSinceLastServerUpload } from '../../config/facts/appFacts.ts'
import { convertOdometerToCountry, getDistText } from '../../config/facts/measures.ts'
import { configText } from '../../config/settings.ts'
import { getCompanyID, getCompanyName, getPeopleID } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { targetFirmware } from '../../engine/iosix/targetFirmware.ts'
import { text } from '../../i18n/text.ts'
import { shownOnDash } from '../../papers/odometers/odometerScales.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { routeData } from '../../records/route/routeData.ts'
import { uploadGauge } from '../../upload/uploadGauge.ts'

export type AboutRow = { name: string; value: string }

const unknown = () => text('Not Identified')
const known = (value: string | number) => (value && value !== '0' ? String(value) : unknown())

export const driverRows = (): AboutRow[] => [
  { name: 'Name', value: lte.driverName },
  { name: 'User Name', value: configText('USER_EMAIL') },
  { name: 'ID:', value: `C${getCompanyID()}D${getPeopleID()}` },
  { name: 'Company Name', value: getCompanyName() },
  { name: 'DOT #:', value: carrier.DOTNum },
]

export const truckRows = (): AboutRow[] => [
  ...(build.modelNumber ? [{ name: 'Model #', value: build.modelNumber }] : []),
  { name: 'VIN:', value: known(obdData.lastVIN) },
  { name: 'Current Firmware', value: known(firmware.ioSixFwVersion) },
  { name: 'Target Firmware', value: known(targetFirmware()) },
  ...(dashboard.dashBoardOffset === 0 ? [] : odometerRows()),
]

export const uploadRows = (): AboutRow[] => [
  { name: 'Sync:', value: timeSinceLastServerUpload() },
  { name: 'Days to upload', value: String(uploadGauge().daysRemaining) },
]

function odometerRows(): AboutRow[] {
  const { lastTruckDistance } = obdData
  // Below 0: no engine record has come yet.
  const odometerText = (odometer: number) =>
    lastTruckDistance < 0 ? unknown() : `${odometer} ${getDistText()}`
  return [
    {
      name: 'Last Dash Odometer',
      value: odometerText(shownOnDash(lastTruckDistance, routeData.routeTractorID)),
    },
    { name: 'Last Engine Odometer', value: odometerText(convertOdometerToCountry(lastTruckDistance)) },
  ]
}
