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
    env: { TZ: 'Europe/Berlin' },
  },
})
