// Brings a fresh machine to where the app runs: the packages of the lock file and, with --browser, what the tests in a browser need.
import { execSync, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { browserPath } from './browser.mjs'

const MARK = 'node_modules/.installed-lock'
const lock = readFileSync('package-lock.json', 'utf8')
if (!existsSync(MARK) || readFileSync(MARK, 'utf8') !== lock) {
  execSync('npm ci --no-audit --no-fund', { stdio: 'inherit' })
  writeFileSync(MARK, lock)
}

if (process.argv.includes('--browser')) {
  const missing = [
    browserPath() ? '' : 'chromium-headless-shell fonts-liberation',
    spawnSync('which', ['prosody']).status === 0 ? '' : 'prosody',
  ].join(' ')
  if (missing.trim()) installPackages(missing)
}

function installPackages(names) {
  const asRoot = process.getuid?.() === 0 ? '' : 'sudo '
  execSync(`${asRoot}apt-get update -qq && ${asRoot}apt-get install -y -qq ${names}`, {
    stdio: 'inherit',
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
}
