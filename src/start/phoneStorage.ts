import { DATABASE } from '../config/database/databaseName.ts'
import { isClosed } from '../platform/browser/handset/lifeCycle.ts'
import { browserDatabases } from '../platform/browser/storage/databases.ts'
import { wasSignedIn } from './signedIn.ts'

/** Opening the log takes longer than anything else in a start, so it begins before any other code of the app runs. */
export const databases = browserDatabases()
if (isSecureContext && !isClosed() && wasSignedIn()) void databases.open(DATABASE)
