import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'

export default defineConfig({
  plugins: [vue()],
  build: { target: 'es2023' },
  worker: { format: 'es' },
  // It finds its wasm file beside itself, so it must stay where it lies.
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
})
