import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'

const MEGABYTE = 1024 * 1024

/** What makes a phone keep the app: all of its files, fetched together, or none of them. */
const installable = VitePWA({
  // The app itself decides when a new version takes over.
  registerType: 'prompt',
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
  workbox: {
    globPatterns: ['**/*'],
    maximumFileSizeToCacheInBytes: 50 * MEGABYTE,
  },
})

export default defineConfig({
  plugins: [vue(), installable],
  build: {
    target: 'es2023',
    rolldownOptions: {
      treeshake: {
        // Ionic says so in a file that the bundler overlooks: without this, every page carries all of its components.
        moduleSideEffects: [{ test: /@ionic\/core\/components/, sideEffects: false }],
      },
    },
  },
  worker: { format: 'es' },
  // It finds its wasm file beside itself, so it must stay where it lies.
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
})
