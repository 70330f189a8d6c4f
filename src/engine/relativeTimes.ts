import { notBuilt } from '../core/notBuilt.ts'

/** The device's own clock has just been tied to the real one: the stored records without a time can get theirs. */
export function processRelativeTimeStamps(): void {
  notBuilt('processRelativeTimeStamps')
}
