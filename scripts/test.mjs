// All that must hold before a change lands. `npm test -- src/elog` answers for one folder.
import { spawn } from 'node:child_process'
import { readdirSync } from 'node:fs'

const folders = process.argv.slice(2)

const exitOf = ([program, ...options]) =>
  new Promise((resolve) => spawn(program, options, { stdio: 'inherit' }).on('exit', resolve))

/** Side by side. One that fails ends the run, once the others have told theirs. */
async function run(...commands) {
  const codes = await Promise.all(commands.map(exitOf))
  if (codes.some((code) => code !== 0)) process.exit(1)
}

const hasBrowserTest = (folder) =>
  readdirSync(folder, { recursive: true }).some((name) => name.endsWith('.browser.ts'))

await run(['npm', 'run', '--silent', 'check'], ['npx', 'vitest', 'run', '--passWithNoTests', ...folders])
// The browser's set-up takes longer than most folders' tests.
if (folders.length === 0 || folders.some(hasBrowserTest)) await run(['npx', 'playwright', 'test', ...folders])
