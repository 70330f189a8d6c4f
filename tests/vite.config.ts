import { execFile } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { defineConfig, mergeConfig, type Plugin } from 'vite'
import app from '../vite.config.ts'

/** As the browser tests name them: `import('/src/core/build.ts')`. */
const PART = /'\/(src\/[\w/.]+)'/g

function partsForTests(): string[] {
  const filesIn = (folder: string) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((name) => join(folder, name))
  const tests = [...filesIn('tests'), ...filesIn('src')].filter((name) =>
    /^tests\/.*\.ts$|\.browser\.ts$/.test(name),
  )
  return tests.flatMap((name) => [...readFileSync(name, 'utf8').matchAll(PART)].map(([, part]) => part))
}

/** What is built of `build.ts` is `build.ts.js`. */
const builtParts: Plugin = {
  name: 'parts for tests',
  configurePreviewServer: ({ middlewares }) =>
    void middlewares.use((request, _, next) => {
      request.url = request.url?.replace(/^\/src\/.*\.(ts|vue)$/, '$&.js')
      next()
    }),
}

/** Answers with the folder of the build for all editions, which is made when the first test asks for it. */
const everyEdition: Plugin = {
  name: 'every edition',
  configurePreviewServer({ middlewares }) {
    const outDir = `${process.env.RUN_FOLDER}/everyEdition`
    const options = ['--config', 'tests/everyEdition.vite.config.ts', '--mode', 'simulated', '--bypass-lock']
    const build = () =>
      promisify(execFile)(
        process.execPath,
        ['node_modules/vite/bin/vite.js', 'build', ...options, '--outDir', outDir],
        { env: { ...process.env, NODE_ENV: 'production' } },
      )
    let built: ReturnType<typeof build> | undefined
    middlewares.use('/everyEdition', (_, response, next) => {
      built ??= build()
      built.then(() => response.end(outDir), next)
    })
  },
}

const ALONE = { includeDependenciesRecursively: false, priority: 2 }

/** The app as the browser tests see it: in a few files, where the dev server would hand over hundreds to each test. */
export default mergeConfig(
  app,
  defineConfig({
    plugins: [builtParts, everyEdition],
    build: {
      outDir: `${process.env.RUN_FOLDER}/app`,
      emptyOutDir: true,
      minify: false,
      rolldownOptions: {
        input: { app: 'index.html', ...Object.fromEntries(partsForTests().map((part) => [part, part])) },
        preserveEntrySignatures: 'allow-extension',
        output: {
          entryFileNames: '[name].js',
          // Each page has a file of its own, which must not run in the other.
          codeSplitting: {
            groups: [
              { name: 'app', test: /index\.html|start.(main|phoneStorage)\.ts$/, ...ALONE },
              { name: 'phoneAlone', test: /phoneAlone/, ...ALONE },
            ],
          },
        },
      },
    },
  }),
)
