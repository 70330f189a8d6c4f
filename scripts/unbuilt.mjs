// Lists every call that waits for a part of the app still to be built.
import { readdirSync, readFileSync } from 'node:fs'

for (const file of readdirSync('src', { recursive: true }).map(String).sort()) {
  if (!/\.(ts|vue)$/.test(file) || file === 'core/notBuilt.ts') continue
  readFileSync(`src/${file}`, 'utf8')
    .split('\n')
    .forEach((line, index) => {
      const name = /notBuilt\('([^']+)'\)/.exec(line)?.[1]
      if (name) console.log(`src/${file}:${index + 1} ${name}`)
    })
}
