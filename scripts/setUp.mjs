// Brings a fresh machine to where the app runs: the packages of the lock file and, with --browser, what the tests in a browser need.
import { execFileSync, execSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'

const MARK = 'node_modules/.installed-lock'
const lock = readFileSync('package-lock.json', 'utf8')
if (!existsSync(MARK) || readFileSync(MARK, 'utf8') !== lock) {
  execSync('npm ci --no-audit --no-fund', { stdio: 'inherit' })
  writeFileSync(MARK, lock)
}

/** What the browser tests start, and in which packages it comes. */
const PROGRAMS = { chromium: 'chromium fonts-liberation', prosody: 'prosody' }

const missing = process.argv.includes('--browser')
  ? Object.keys(PROGRAMS).filter((name) => !isThere(name))
  : []
if (missing.length > 0) {
  const asRoot = process.getuid?.() === 0 ? '' : 'sudo '
  const packages = missing.map((name) => PROGRAMS[name]).join(' ')
  execSync(`${asRoot}apt-get update -qq && ${asRoot}apt-get install -y -qq ${packages}`, {
    stdio: 'inherit',
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
}

function isThere(program) {
  if (program === 'chromium' && process.env.CHROMIUM_PATH) return true
  try {
    execFileSync('which', [program], { stdio: 'ignore' })
    return true
  } catch {
    return false
  }
}
