/*
 * Compiles the scanner page's Vue files and points '@' to the web package's sources.
 */
import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { iconDrawings } from '../../packages/web/build/icons.ts'

export default {
  plugins: [vue(), iconDrawings()],
  resolve: { alias: { '@': fileURLToPath(new URL('../../packages/web/src', import.meta.url)) } },
}
