/*
 * Starts the design page as an app of its own, with its styles, store, router, icons and press
 * directive.
 */
import '@fontsource-variable/inter/opsz.css'
import '../tokens.css'
import '../base.css'
import '../contrastThemes.css'
import '../office/layout.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { createRouter, createWebHistory } from 'vue-router'
import { keepDoubleClicksTogether } from '../doubleClicks'
import { iconPlugin } from '../icons/iconPlugin'
import { vPress } from '../press'
import DesignPage from './DesignPage.vue'
import { applyLook, readLook } from './look'

// Runs before mounting, so that the first render already has the look from the address.
applyLook(readLook(new URLSearchParams(location.search)), document.documentElement)

/**
 * The one route matches every path.
 */
const router = createRouter({
  history: createWebHistory(),
  routes: [{ path: '/:rest(.*)*', component: DesignPage }],
})

keepDoubleClicksTogether()
createApp(DesignPage).use(createPinia()).use(router).use(iconPlugin).directive('press', vPress).mount('#app')
