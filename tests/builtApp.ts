import { execFile, spawn } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { promisify, stripVTControlCharacters } from 'node:util'
import { test as base, expect } from '@playwright/test'
import { readBuildSettings } from '../scripts/readBuildSettings.ts'

type Build = {
  /** What a carrier writes into `EDITION`. */
  edition?: string
  /** What stands in the file that a carrier names in `BUILD_SETTINGS`. */
  settings?: object
}

type Publishers = {
  /** Serves the app in a folder beside the simulated carrier until the test ends, and answers with its address. */
  serve: (outDir: string, build: { EDITION: string; BUILD_SETTINGS: string }) => Promise<string>
  /**
   * Builds the app as a carrier does, and serves it. Published once more, the new version takes the place of the old one.
   */
  publish: (build: Build) => Promise<string>
  /** An edition with the simulated truck and phone in it. It is quick: one build serves all of them. */
  publishSimulated: (edition?: string) => Promise<string>
}

/** Under which a carrier is told that all of the app runs. */
const POLICY = /default-src .*/.exec(readFileSync('docs/carrier.md', 'utf8'))![0]

const VITE = 'node_modules/vite/bin/vite.js'
const ENVIRONMENT = { ...process.env, NODE_ENV: 'production', SECURITY_POLICY: POLICY }

export const test = base.extend<Publishers>({
  async serve({ context }, use) {
    const barred: string[] = []
    context.on('console', (message) => {
      if (message.text().includes('Content Security Policy')) barred.push(message.text())
    })
    let server: Awaited<ReturnType<typeof preview>> | undefined
    await use(async (outDir, build) => {
      server ??= await preview(outDir, { ...ENVIRONMENT, ...build })
      return server.url
    })
    server?.stop()
    expect(barred).toEqual([])
  },

  async publish({ serve }, use, { outputDir }) {
    const [outDir, settingsFile] = [join(outputDir, 'app'), join(outputDir, 'settings.json')]
    await use(async ({ edition = '', settings = {} }) => {
      await mkdir(outputDir, { recursive: true })
      await writeFile(settingsFile, JSON.stringify(settings))
      const build = { EDITION: edition, BUILD_SETTINGS: settingsFile }
      const options = ['--bypass-lock', '--outDir', outDir, '--emptyOutDir']
      await promisify(execFile)(process.execPath, [VITE, 'build', ...options], {
        env: { ...ENVIRONMENT, ...build },
      })
      return serve(outDir, build)
    })
    await rm(outDir, { recursive: true, force: true })
  },

  async publishSimulated({ serve, context, baseURL }, use) {
    await use(async (edition = '') => {
      const built = await fetch(`${baseURL}/everyEdition`)
      if (!built.ok) throw new Error(await built.text())
      const build = { EDITION: edition, BUILD_SETTINGS: '' }
      await context.addInitScript(
        (settings) => Object.assign(globalThis, { BUILD_SETTINGS: settings }),
        readBuildSettings(build),
      )
      return serve(await built.text(), build)
    })
  },
})

async function preview(outDir: string, env: NodeJS.ProcessEnv) {
  const options = ['--bypass-lock', '--port', '0', '--outDir', outDir]
  const server = spawn(process.execPath, [VITE, 'preview', ...options], { env })
  for await (const line of createInterface(server.stdout)) {
    const url = /http:\/\/localhost:\S+/.exec(stripVTControlCharacters(line))?.[0]
    if (url) return { url, stop: () => server.kill() }
  }
  throw new Error('The app is not served')
}
