// All that must hold before a change lands. `npm test -- src/elog` answers for one folder.
import { spawn } from 'node:child_process'
import { readdirSync, statSync } from 'node:fs'

const places = process.argv.slice(2)

const exitOf = ([program, ...options]: string[]) =>
  new Promise<number | null>((resolve) => spawn(program, options, { stdio: 'inherit' }).on('exit', resolve))

/** Runs the commands side by side. If one fails, the run ends once all are done. */
async function run(...commands: string[][]): Promise<void> {
  const codes = await Promise.all(commands.map(exitOf))
  if (codes.some((code) => code !== 0)) process.exit(1)
}

const isBrowserTest = (name: string) => name.endsWith('.browser.ts')
const hasBrowserTest = (place: string) =>
  isBrowserTest(place) ||
  (statSync(place).isDirectory() &&
    readdirSync(place, { recursive: true, encoding: 'utf8' }).some(isBrowserTest))

await run(['npm', 'run', '--silent', 'check'], ['npx', 'vitest', 'run', '--passWithNoTests', ...places])
// Most folders have no test in a browser, whose start takes longer than their own tests.
if (places.length === 0 || places.some(hasBrowserTest)) await run(['npx', 'playwright', 'test', ...places])
