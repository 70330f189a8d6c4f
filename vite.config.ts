import { readFile } from 'node:fs/promises'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Plugin } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'
import { simulatedCarrier } from './sim/carrier/vitePlugin.ts'

const MEGABYTE = 1024 * 1024

/** What makes a phone keep the app: all of its files, fetched together, or none of them. */
const installable = VitePWA({
  strategies: 'injectManifest',
  srcDir: 'src/start',
  filename: 'serviceWorker.ts',
  injectRegister: null,
  manifest: {
    name: "Driver's log",
    short_name: 'Log',
    description: "A truck driver's electronic log",
    display: 'standalone',
    background_color: '#13171b',
    theme_color: '#13171b',
    icons: [
      { src: 'icon-192.png', sizes: '192x192', type: 'image/png' },
      { src: 'icon-512.png', sizes: '512x512', type: 'image/png', purpose: 'any' },
      { src: 'icon-512.png', sizes: '512x512', type: 'image/png', purpose: 'maskable' },
      { src: 'icon.svg', sizes: 'any', type: 'image/svg+xml' },
    ],
  },
  injectManifest: {
    rollupFormat: 'iife',
    buildPlugins: { vite: [{ name: 'quiet', config: () => ({ logLevel: 'warn' }) }] },
    globPatterns: ['**/*'],
    maximumFileSizeToCacheInBytes: 50 * MEGABYTE,
  },
})

/**
 * Ionic's Vue components are a single module, so the chunk of the first page would hold what all pages use. This makes
 * a module of each: a copy that exports nothing else and loses the rest when it is bundled.
 */
const ionicByComponent: Plugin = {
  name: 'ionic by component',
  apply: 'build',
  enforce: 'pre',
  resolveId: (id) => (id === 'ionic-overlays' ? id : undefined),
  async load(id) {
    if (id === 'ionic-overlays') return `import { shallowRef } from 'vue'; export default shallowRef([])`
    const [file, only] = id.split('?only=')
    if (!file.endsWith('@ionic/vue/dist/index.js')) return
    const code = await readFile(file, 'utf8')
    const [exported, names] = /export \{(.*)\};/.exec(code)!
    if (!only)
      return names
        .replace(/\w+/g, (name) => `export { ${name} } from '${file}?only=${name}'`)
        .replaceAll(',', '\n')
    return (
      code
        .replace(exported, `export { ${only} }`)
        // The one thing that they share: what a page puts into an overlay, the app's frame draws.
        .replace('const userComponents = shallowRef([])', `import userComponents from 'ionic-overlays'`)
    )
  },
}

/** Of a test run, which other runs and edits beside it must not disturb. */
const runFolder = process.env.RUN_FOLDER

export default defineConfig({
  cacheDir: runFolder && `${runFolder}/vite`,
  server: runFolder ? { watch: null } : {},
  plugins: [ionicByComponent, vue(), installable, simulatedCarrier()],
  build: {
    target: 'es2023',
    rolldownOptions: {
      preserveEntrySignatures: false,
      output: {
        codeSplitting: {
          // One file for the first screen, in place of twenty.
          groups: [{ name: 'start', tags: ['$initial'], includeDependenciesRecursively: false }],
        },
      },
      treeshake: {
        // Ionic says so in a file that the bundler overlooks: without this, every page carries all of its components.
        moduleSideEffects: [{ test: /@ionic\/(core\/components|vue)/, sideEffects: false }],
      },
    },
  },
  worker: { format: 'es' },
  // It finds its wasm file beside itself, so it must stay where it lies.
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
})
