// Brings a fresh machine to where the app runs: the packages of the lock file and, with --browser, a Chromium.
import { execFileSync, execSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'

const MARK = 'node_modules/.installed-lock'
const lock = readFileSync('package-lock.json', 'utf8')
if (!existsSync(MARK) || readFileSync(MARK, 'utf8') !== lock) {
  execSync('npm ci --no-audit --no-fund', { stdio: 'inherit' })
  writeFileSync(MARK, lock)
}

if (process.argv.includes('--browser') && !hasChromium()) {
  const asRoot = process.getuid?.() === 0 ? '' : 'sudo '
  execSync(`${asRoot}apt-get update -qq && ${asRoot}apt-get install -y -qq chromium fonts-liberation`, {
    stdio: 'inherit',
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
}

function hasChromium() {
  if (process.env.CHROMIUM_PATH) return true
  try {
    execFileSync('which', ['chromium'], { stdio: 'ignore' })
    return true
  } catch {
    return false
  }
}
