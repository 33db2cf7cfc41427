/*
 * Mounts a minimal Vue app with Pinia and a router whose single route takes any path and shows a
 * button.
 */
import { createPinia } from 'pinia'
import { createApp, h } from 'vue'
import { createRouter, createWebHistory, RouterView } from 'vue-router'

const Page = { render: () => h('button', 'Bereit') }
const router = createRouter({
  history: createWebHistory(),
  routes: [{ path: '/:rest(.*)*', component: Page }],
})

createApp({ render: () => h(RouterView) })
  .use(createPinia())
  .use(router)
  .mount('#app')
