import { execFile, spawn } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { promisify, stripVTControlCharacters } from 'node:util'
import { test as base, expect } from '@playwright/test'

type Build = {
  /** With the simulated truck and phone in it; without, it is what a driver gets. */
  isSimulated?: boolean
  /** What a carrier writes into `EDITION`. */
  edition?: string
  /** What stands in the file that a carrier names in `BUILD_SETTINGS`. */
  settings?: object
}

/** Under which a carrier is told that all of the app runs. */
const POLICY = /default-src .*/.exec(readFileSync('docs/carrier.md', 'utf8'))![0]

const VITE = 'node_modules/vite/bin/vite.js'

/**
 * `publish` builds the app, serves it beside the simulated carrier until the test ends, and answers with its address.
 * Published once more, the new version takes the place of the old one.
 */
export const test = base.extend<{ publish: (build: Build) => Promise<string> }>({
  async publish({ context }, use, { outputDir }) {
    const barred: string[] = []
    context.on('console', (message) => {
      if (message.text().includes('Content Security Policy')) barred.push(message.text())
    })
    const [outDir, settingsFile] = [join(outputDir, 'app'), join(outputDir, 'settings.json')]
    let server: Awaited<ReturnType<typeof serve>> | undefined

    await use(async ({ isSimulated = false, edition = '', settings = {} }) => {
      await mkdir(outputDir, { recursive: true })
      await writeFile(settingsFile, JSON.stringify(settings))
      const env = {
        ...process.env,
        NODE_ENV: 'production',
        EDITION: edition,
        BUILD_SETTINGS: settingsFile,
        SECURITY_POLICY: POLICY,
      }
      const mode = isSimulated ? 'simulated' : 'production'
      const options = ['--bypass-lock', '--mode', mode, '--outDir', outDir, '--emptyOutDir']
      await promisify(execFile)(process.execPath, [VITE, 'build', ...options], { env })
      server ??= await serve(outDir, env)
      return server.url
    })
    server?.stop()
    expect(barred).toEqual([])
    await rm(outDir, { recursive: true, force: true })
  },
})

async function serve(outDir: string, env: NodeJS.ProcessEnv) {
  const options = ['--bypass-lock', '--port', '0', '--outDir', outDir]
  const server = spawn(process.execPath, [VITE, 'preview', ...options], { env })
  for await (const line of createInterface(server.stdout)) {
    const url = /http:\/\/localhost:\S+/.exec(stripVTControlCharacters(line))?.[0]
    if (url) return { url, stop: () => server.kill() }
  }
  throw new Error('The app is not served')
}
