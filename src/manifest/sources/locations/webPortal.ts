import { getCompanyID } from '../../../config/signIn.ts'
import { showMessage } from '../../../core/screen/prompts/messages.ts'
import { wait } from '../../../core/time/timers.ts'
import { text } from '../../../i18n/text.ts'
import { phone } from '../../../platform/phone.ts'
import { carrierKeys } from '../../../records/carrier/carrierKeys.ts'
import { getJobEditPage } from '../../../server/hosts/addresses.ts'

type Refresh = () => unknown

/** Three names stand for the same key. */
const withKeys = () => ({
  companyid: String(getCompanyID()),
  companykey: carrierKeys.CompanyKey,
  mapkey: carrierKeys.CompanyKey,
  reportkey: carrierKeys.CompanyKey,
})

/** The driver enters a new location on the carrier's web page. `refresh` fetches what he has saved there. */
export async function createAgLocation(JobName: string, refresh?: Refresh): Promise<void> {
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

export const editAgLocation = (jobid: number) =>
  open({ ...withKeys(), jobid: String(jobid), app: 'app' }, 'Editing a location')

/** So long the server takes to store what the driver has saved. */
const SAVED_AFTER = 1500

/** The page is made for phones and tablets: a desk reads `onDesk` in its place. */
async function open(query: Record<string, string>, onDesk: string, refresh?: Refresh): Promise<void> {
  if ((await phone.device.details()).platform === 'browser')
    return showMessage(onDesk, 'Create Ag Location', 'Close')
  const page = phone.browser.openInside(`${getJobEditPage()}?${new URLSearchParams(query)}`, (address) => {
    if (refresh) void wait(SAVED_AFTER).then(refresh)
    if (address.includes('closebrowser.php')) page.close()
  })
}
