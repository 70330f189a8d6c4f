import { deviceLog } from './deviceLog.ts'

const noted = new Set<string>()

/** Stands where a later part of the app will be: it is noted once and does nothing. `npm run unbuilt` lists them. */
export function notBuilt(name: string): void {
  if (noted.has(name)) return
  noted.add(name)
  deviceLog(`Not built yet: ${name}`)
}
