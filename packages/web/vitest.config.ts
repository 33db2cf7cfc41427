import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineProject } from 'vitest/config'
import { iconDrawings } from './build/icons.ts'

export default defineProject({
  plugins: [vue(), iconDrawings()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  test: {
    name: 'web',
    include: ['src/**/*.test.ts', 'build/**/*.test.ts'],
    environment: 'happy-dom',
    // Each file gets a fresh context in a running process: a process of its own costs five times as much.
    pool: 'vmForks',
    testTimeout: 60_000, // generous, for a busy machine: only a failing test waits this long
    setupFiles: ['../../vitest.setup.ts', 'src/testing/everyFile.ts'],
    env: { TZ: 'Europe/Berlin' },
  },
})
