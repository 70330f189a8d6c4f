import { notBuilt } from '../../core/notBuilt.ts'

/** Certifies the shown day, or takes its certification back, after the questions that the driver must answer. */
export async function checkSignLog(): Promise<void> {
  notBuilt('checkSignLog')
}

/** Certifies the shown day with the driver's signature. Resolves with the image, or without one where he cancelled or the day is incomplete. */
export async function signLog(): Promise<string | undefined> {
  notBuilt('signLog')
  return undefined
}
