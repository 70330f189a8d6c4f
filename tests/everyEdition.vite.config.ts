import { defineConfig, mergeConfig } from 'vite'
import app from '../vite.config.ts'

/** One build for all editions: which it is, the page says before the app starts. */
export default mergeConfig(app, defineConfig({ define: { BUILD_SETTINGS: 'globalThis.BUILD_SETTINGS' } }))
