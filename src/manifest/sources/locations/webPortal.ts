import { getCompanyID } from '../../../config/signIn.ts'
import { showMessage } from '../../../core/screen/prompts/messages.ts'
import { wait } from '../../../core/time/timers.ts'
import { text } from '../../../i18n/text.ts'
import { phone } from '../../../platform/phone.ts'
import { carrierKeys } from '../../../records/carrier/carrierKeys.ts'
import { getJobEditPage } from '../../../server/hosts/addresses.ts'

type Refresh = () => unknown

/** The carrier's web page wants the same key under three names. */
const withKeys = () => ({
  companyid: String(getCompanyID()),
  companykey: carrierKeys.CompanyKey,
  mapkey: carrierKeys.CompanyKey,
  reportkey: carrierKeys.CompanyKey,
})

/** The driver enters a new location on the carrier's web page. `refresh` fetches what he has saved there. */
export async function createLocationOnWeb(JobName: string, refresh?: Refresh): Promise<void> {
  if (!carrierKeys.CompanyKey) {
    const message = 'Make sure you are connected to the internet and try again.'
    return showMessage(message, 'CREATE LOCATION', 'Close')
  }
  await open(
    { ...withKeys(), saved: 'add', app: 'app', JobName },
    text('Creating Ag Location: {0}', JobName),
    refresh,
  )
}

export const editLocationOnWeb = (jobid: number) =>
  open({ ...withKeys(), jobid: String(jobid), app: 'app' }, 'Editing a location')

/** Ms until the server has stored what the driver has saved on the page. */
const SAVED_AFTER = 1500

/** Opens the carrier's web page, which is made for phones and tablets. At a desk the driver reads `onDesk` instead. */
async function open(query: Record<string, string>, onDesk: string, refresh?: Refresh): Promise<void> {
  if ((await phone.device.details()).platform === 'browser')
    return showMessage(onDesk, 'Create Ag Location', 'Close')
  const page = phone.browser.openInside(`${getJobEditPage()}?${new URLSearchParams(query)}`, (address) => {
    if (refresh) void wait(SAVED_AFTER).then(refresh)
    if (address.includes('closebrowser.php')) page.close()
  })
}
