import { notBuilt } from '../../core/notBuilt.ts'

/** The live backup folder and those that were set aside. */
export async function getListOfHOSBackNames(): Promise<string[]> {
  notBuilt('getListOfHOSBackNames')
  return []
}

/** The number for the next folder that is set aside; -1 where there is none to set aside. */
export async function getAvailableHOSBackName(): Promise<number> {
  notBuilt('getAvailableHOSBackName')
  return -1
}

/** Both are names of folders beside each other, as `hosbackupdata` and `hosbackupdata3`. False when it failed. */
export async function renameHOSBackup(_fromName: string, _newDirName: string): Promise<boolean> {
  notBuilt('renameHOSBackup')
  return false
}
