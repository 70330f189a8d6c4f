// What the device's own web server does for the app.
import { notBuilt } from '../../core/notBuilt.ts'

export async function openIOSixSocketDownload(): Promise<void> {
  notBuilt('openIOSixSocketDownload')
}
