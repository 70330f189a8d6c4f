// @ts-check
// Brings a fresh machine to where the app runs: the packages of the lock file and, with --browser, what the tests in a browser need.
import { execSync, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { browserPath } from './browser.mjs'

// What all of the tools need came with exactly the versions of Node that `engines` names.
if (!process.features.require_module) {
  const { engines } = JSON.parse(readFileSync('package.json', 'utf8'))
  console.error(`This needs Node ${engines.node}. Yours is ${process.version}.`)
  process.exit(1)
}

const MARK = 'node_modules/.installed-lock'
const lock = readFileSync('package-lock.json', 'utf8')
if (!existsSync(MARK) || readFileSync(MARK, 'utf8') !== lock) {
  // Only errors: npm would warn that SQLite asks for Node 22. That is about its own tools; all tests here run it on Node 20.
  execSync('npm ci --no-audit --no-fund --loglevel error', { stdio: 'inherit' })
  writeFileSync(MARK, lock)
}

if (process.argv.includes('--browser')) {
  const missing = [
    browserPath() ? '' : 'chromium-headless-shell fonts-liberation',
    spawnSync('which', ['prosody']).status === 0 ? '' : 'prosody',
  ].join(' ')
  if (missing.trim()) installPackages(missing)
}

/** @param {string} names */
function installPackages(names) {
  const asRoot = process.getuid?.() === 0 ? '' : 'sudo '
  execSync(`${asRoot}apt-get update -qq && ${asRoot}apt-get install -y -qq ${names}`, {
    stdio: 'inherit',
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
}
