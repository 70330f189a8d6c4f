import { DATABASE } from '../config/database/databaseName.ts'
import { isClosed } from '../platform/browser/handset/lifeCycle.ts'
import { browserDatabases } from '../platform/browser/storage/databases.ts'
import { wasSignedIn } from './signedIn.ts'

/** Nothing takes a start longer than the log, so it is opened before anything else of the app has run. */
export const databases = browserDatabases()
if (isSecureContext && !isClosed() && wasSignedIn()) void databases.open(DATABASE)
