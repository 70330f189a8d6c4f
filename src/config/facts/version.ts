import { build } from '../../core/build.ts'
import { getCompanyID } from '../signIn.ts'

/** The app's makers, who also see the number of the build. */
const MAKERS = [2, 32]

const adminAccess = () => MAKERS.includes(getCompanyID())

/** The `VERSION` of every request. */
export const getAppVer = () => (adminAccess() ? `${build.appVersion}.${build.buildnum}` : build.appVersion)

/** 6.0.1.0 and 6.0.1 are both 6010. */
export function getAppNumericVer(): number {
  const digits = Number(build.appVersion.replaceAll('.', ''))
  return digits > 999 ? digits : digits * 10
}
