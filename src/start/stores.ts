import { DATABASE } from '../config/databaseName.ts'
import { browserDatabases } from '../platform/browser/databases.ts'

// This lies in a small file of its own, so that the phone opens the log while it still reads the rest of the app.
export const databases = browserDatabases()
void databases.open(DATABASE)
