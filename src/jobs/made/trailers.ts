import { notBuilt } from '../../core/notBuilt.ts'

/** The ids of the trailers that the driver named, separated by commas. A name that the carrier doesn't know becomes a new trailer. */
export async function storeTrailer(_names: string): Promise<number[]> {
  notBuilt('storeTrailer')
  return []
}
