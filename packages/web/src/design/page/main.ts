import '@fontsource-variable/inter/opsz.css'
import '../tokens.css'
import '../base.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { createRouter, createWebHistory } from 'vue-router'
import DesignPage from './DesignPage.vue'

const router = createRouter({
  history: createWebHistory(),
  routes: [{ path: '/:rest(.*)*', component: DesignPage }],
})

createApp(DesignPage).use(createPinia()).use(router).mount('#app')
