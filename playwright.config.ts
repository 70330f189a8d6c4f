import { execFileSync } from 'node:child_process'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { defineConfig } from '@playwright/test'

const chromium = process.env.CHROMIUM_PATH ?? execFileSync('which', ['chromium'], { encoding: 'utf8' }).trim()

export default defineConfig({
  testMatch: ['tests/**/*.browser.ts', 'src/**/*.browser.ts'],
  outputDir: join(tmpdir(), 'drivers-log-traces'),
  fullyParallel: true,
  reporter: 'list',
  use: {
    baseURL: `http://localhost:${process.env.APP_PORT}`,
    launchOptions: { executablePath: chromium },
    viewport: { width: 412, height: 915 },
  },
  webServer: {
    command: 'npx vite --port 0',
    wait: { stdout: /localhost:(?<app_port>\d+)/ },
  },
})
