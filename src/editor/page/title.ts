import { getTimeZoneShortName } from '../../config/facts/homeTerminal.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { configNumber, isConfigTrue } from '../../config/settings.ts'
import { text } from '../../i18n/text.ts'
import { appState } from '../../records/app/appState.ts'
import { routeData } from '../../records/route/routeData.ts'
import { pageClock } from './pageClock.ts'

function getCurrentAssetDisplay(): string {
  const { routeTractorID } = routeData
  return (routeTractorID > 0 && getAssetNameFromID(routeTractorID)) || text('No Asset')
}

/** "Truck 118 (Cen)": the truck, and the time zone of the log's days. */
export const truckAndZone = () => `${getCurrentAssetDisplay()} (${getTimeZoneShortName()})`

/** The carrier wants the driver to confirm his truck each day, and today he hasn't yet. */
const isUnconfirmed = () =>
  isConfigTrue('VERIFY_SELECTED_ASSET') && configNumber('LAST_TIME_ASSET_VERIFIED') < pageClock.today

/** Words behind the title: an unconfirmed truck, or safe mode. */
export const unsettled = () =>
  [isUnconfirmed() && text('Unconfirmed'), appState.safeMode && text('Safe Mode')].filter(Boolean).join(' - ')
