import { notBuilt } from '../core/notBuilt.ts'

/** What travels with each position that the phone posts. */
export async function setGPSConfig(_extras: Record<string, string>): Promise<void> {
  notBuilt('setGPSConfig')
}

/** Starts the position service anew, with the day's state; in the sleeper berth it stays off. */
export async function restartBgGeo(): Promise<void> {
  notBuilt('restartBgGeo')
}

/** Asks for a position now and then, until it is stopped. */
export function startBackgroundLocating(_source: string): void {
  notBuilt('startBackgroundLocating')
}

export function stopBackgroundGetLocation(): void {
  notBuilt('stopBackgroundGetLocation')
}

/** Takes one position and keeps it as the last. */
export async function getBackgroundPoint(): Promise<void> {
  notBuilt('getBackgroundPoint')
}
