// @ts-check
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'

/** Debian's command of this name is a script around it: who kills that leaves the browser alive. */
const HEADLESS = '/usr/lib/chromium/chromium-headless-shell'

/** What the tests and the bench start. A Chromium without windows of its own needs a third less of the machine. */
export function browserPath() {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH
  return existsSync(HEADLESS)
    ? HEADLESS
    : spawnSync('which', ['chromium'], { encoding: 'utf8' }).stdout.trim()
}
