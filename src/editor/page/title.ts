import { getTimeZoneShortName } from '../../config/facts/homeTerminal.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { configNumber, isConfigTrue } from '../../config/settings.ts'
import { text } from '../../i18n/text.ts'
import { appState } from '../../records/app/appState.ts'
import { routeData } from '../../records/route/routeData.ts'
import { pageClock } from './pageClock.ts'

function getCurrentAssetDisplay(): string {
  const { routeTractorID } = routeData
  return (routeTractorID > 0 && getAssetNameFromID(routeTractorID)) || text('editor.noTruck')
}

/** The truck, and the home terminal's time zone, by which the log is kept. */
export const truckAndZone = () => `${getCurrentAssetDisplay()} (${getTimeZoneShortName()})`

/** The driver hasn't confirmed today that this is his truck. */
const isUnconfirmed = () =>
  isConfigTrue('VERIFY_SELECTED_ASSET') && configNumber('LAST_TIME_ASSET_VERIFIED') < pageClock.today

/** What isn't settled about the truck. */
export const unsettled = () =>
  [isUnconfirmed() && text('editor.unconfirmed'), appState.safeMode && text('editor.safeMode')]
    .filter(Boolean)
    .join(' - ')
