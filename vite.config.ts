import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Plugin } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'
import { readBuildSettings } from './scripts/readBuildSettings.ts'
import { simulatedCarrier } from './sim/carrier/vitePlugin.ts'

const MEGABYTE = 1024 * 1024

const settings = readBuildSettings(process.env)
const { productName } = settings.product

/** What makes a phone keep the app: all of its files, fetched together, or none of them. */
const installable = VitePWA({
  strategies: 'injectManifest',
  srcDir: 'src/start/run',
  filename: 'serviceWorker.ts',
  injectRegister: null,
  manifest: {
    name: productName,
    short_name: productName,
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

/** Of a test run, which other runs and edits beside it must not disturb. */
const runFolder = process.env.RUN_FOLDER

/** What the driver's tab says. */
const title = {
  name: 'title',
  transformIndexHtml: (html: string) => html.replace('PRODUCT', () => productName),
}

/** Draws what a signed-in driver sees first. It may not wait for the app's code, so it stands in the page. */
const ahead: Plugin = {
  name: 'ahead',
  apply: 'build',
  buildStart() {
    this.emitFile({ type: 'asset', name: 'ahead.js', source: readFileSync('src/start/glance/ahead.js') })
  },
  transformIndexHtml: {
    order: 'post',
    handler(_, { bundle = {} }) {
      const file = Object.values(bundle).find(({ name }) => name === 'ahead.js')
      const src = `${settings.hosting.path}${file?.fileName}`
      // It runs just before the first file of the app, which is a module.
      return [{ tag: 'script', attrs: { defer: true, src }, injectTo: 'head-prepend' }]
    },
  },
}

const NO_CONFERENCE_CLIENT = 'src/platform/browser/senses/noConferenceClient.ts'

export default defineConfig({
  base: settings.hosting.path,
  define: { BUILD_SETTINGS: JSON.stringify(settings) },
  resolve: {
    alias: { 'conference-client': resolve(settings.videoCalls.clientLibrary || NO_CONFERENCE_CLIENT) },
  },
  cacheDir: runFolder && `${runFolder}/vite`,
  server: runFolder ? { watch: null } : {},
  preview: {
    headers: process.env.SECURITY_POLICY ? { 'Content-Security-Policy': process.env.SECURITY_POLICY } : {},
  },
  plugins: [
    vue({ features: { optionsAPI: false } }),
    title,
    ahead,
    installable,
    simulatedCarrier(settings.edition),
  ],
  build: {
    target: 'es2023',
    rolldownOptions: {
      preserveEntrySignatures: false,
      output: {
        codeSplitting: {
          // One file for the first screen, and a few for all that the start needs after it, in place of eighty.
          groups: [
            { name: 'start', tags: ['$initial'], includeDependenciesRecursively: false, priority: 1 },
            { name: 'log', test: /src.location.start\.ts$/ },
            { name: 'upload', test: /src.upload.start\.ts$/ },
            { name: 'work', test: /src.start.work\.ts$/ },
          ],
        },
      },
    },
  },
  worker: { format: 'es' },
  // It finds its wasm file beside itself, so it must stay where it lies.
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
})
