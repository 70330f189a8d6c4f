import { spawnSync } from 'node:child_process'

/** What the tests and the bench start. A Chromium without windows of its own needs a third less of the machine. */
export const browserPath = () =>
  process.env.CHROMIUM_PATH ??
  spawnSync('which', ['chromium-headless-shell', 'chromium'], { encoding: 'utf8' }).stdout.split('\n')[0]
