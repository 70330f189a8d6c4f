import { notBuilt } from '../../core/notBuilt.ts'

export async function openIOSixBLEDownload(): Promise<void> {
  notBuilt('openIOSixBLEDownload')
}
