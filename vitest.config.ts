import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    vmMemoryLimit: '800MB',
    projects: [
      {
        test: {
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
          name: 'local-server',
          root: 'packages/local-server',
          include: ['src/**/*.test.ts'],
          environment: 'node',
        },
      },
    ],
  },
})
