import type { Plugin } from 'vue'
import Icon from './Icon.vue'

declare module 'vue' {
  interface GlobalComponents {
    Icon: typeof Icon
  }
}

/** Makes `<Icon name="…">` known to every screen. */
export const iconPlugin: Plugin = {
  install(app) {
    app.component('Icon', Icon)
  },
}
