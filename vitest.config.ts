import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

/** Generous, for a busy machine: only a failing test waits this long. Servers hash passwords before they are ready. */
const patience = { testTimeout: 60_000, hookTimeout: 120_000 }

export default defineConfig({
  test: {
    vmMemoryLimit: '800MB',
    projects: [
      {
        test: {
          ...patience,
          name: 'shared',
          root: 'packages/shared',
          include: ['src/**/*.test.ts'],
          environment: 'node',
          isolate: false, // pure functions: no file can leave anything behind
        },
      },
      'packages/web/vitest.config.ts',
      {
        resolve: { alias: { '@': fileURLToPath(new URL('./packages/web/src', import.meta.url)) } },
        test: {
          ...patience,
          name: 'local-server',
          setupFiles: [fileURLToPath(new URL('./vitest.setup.ts', import.meta.url))],
          root: 'packages/local-server',
          include: ['src/**/*.test.ts'],
          environment: 'node',
          env: { TZ: 'Europe/Berlin' }, // as it is started
        },
      },
    ],
  },
})
