import { build } from '../../core/build.ts'
import { MINUTE } from '../../core/text/units.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { text } from '../../i18n/text.ts'
import { appUpdate } from '../../records/app/appUpdate.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { BREAK_ON_DUTY } from '../../records/log/elogRow.ts'
import { configNumber, configText } from '../settings.ts'
import { getAppNumericVer } from './version.ts'

/** The app modes that work with a route of stops: routing and ELD. */
const WITH_ROUTE = [1, 3]

export const getRoutingMode = () => WITH_ROUTE.includes(configNumber('APP_MODE'))
export const hasMapButton = () => configNumber('DISABLE_MAP_BUTTON') === 0
export const getShowAllComments = () => configNumber('SHOW_ALL_COMMENTS') !== 0

const getProductType = () => configText('PRODUCT_TYPE')
/** For a fleet, the carrier sets the drivers' addresses and the special moves that they may use. The set-up pages don't ask for these. */
export const isFleet = () => getProductType() === 'F'

export const isThereWebLinks = () => build.liteVer === 1 && configText('WEB_LINKS_DEFINITION') !== ''
export const appNeedsUpdate = () => appUpdate.updateAppVer > getAppNumericVer()

/** Whether the log day on the screen has a rest break that was taken on duty. */
export const isThereARestBreak = () =>
  eLogData.items.some(({ restBreakOnDuty }) => restBreakOnDuty === BREAK_ON_DUTY)

export function timeSinceLastServerUpload(): string {
  const minutes = Math.floor(timeSince(configNumber('LAST_SERVER_UPLOAD')) / MINUTE)
  return minutes > 60 ? text('{0} hrs ago', Math.floor(minutes / 60)) : text('{0} min ago', minutes)
}
