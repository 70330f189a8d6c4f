import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { defineConfig } from '@playwright/test'
import { browserPath } from './scripts/browser.mjs'

/** This run's own folder, which the workers and the dev server find in their environment. */
if (!process.env.RUN_FOLDER) {
  process.env.RUN_FOLDER = mkdtempSync(join(tmpdir(), 'drivers-log-'))
  console.log(`Pictures of the pages: ${process.env.RUN_FOLDER}/pages`)
}

const LONG = [
  'tests/killed.browser.ts',
  'tests/truck/drive.browser.ts',
  'tests/route/route.browser.ts',
  'tests/workingDay.browser.ts',
  'tests/pages.browser.ts',
]

const BUILD = '--config tests/vite.config.ts --mode simulated --bypass-lock'

export default defineConfig({
  // The long ones begin first, so that the others run beside them.
  projects: [
    { name: 'long', testMatch: LONG },
    { name: 'short', testMatch: ['tests/**/*.browser.ts', 'src/**/*.browser.ts'], testIgnore: LONG },
  ],
  outputDir: join(process.env.RUN_FOLDER, 'traces'),
  fullyParallel: true,
  workers: '75%',
  // Generous for a busy machine. No wait for one thing lasts as long as a test may.
  timeout: 180_000,
  expect: { timeout: 30_000, toPass: { timeout: 90_000 } },
  reporter: 'list',
  use: {
    actionTimeout: 90_000,
    navigationTimeout: 90_000,
    baseURL: `http://localhost:${process.env.APP_PORT}`,
    launchOptions: { executablePath: browserPath() },
    viewport: { width: 412, height: 915 },
  },
  webServer: {
    // It runs beside `npm start` and beside other test runs.
    command: `npx vite build ${BUILD} && npx vite preview ${BUILD} --port 0`,
    env: { NODE_ENV: 'development' },
    timeout: 300_000,
    wait: { stdout: /localhost:(?<app_port>\d+)/ },
  },
})
