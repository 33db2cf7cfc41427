import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    projects: [
      {
        test: { name: 'shared', root: 'packages/shared', include: ['src/**/*.test.ts'], environment: 'node' },
      },
      'packages/web/vitest.config.ts',
      {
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
