// The camera dialog alone, in send mode, which also writes every page to the device.
import '@fontsource-variable/inter/opsz.css'
import '@/design/tokens.css'
import '@/design/base.css'
import '@/design/office/layout.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import CameraDialog from '@/papers/scanner/CameraDialog.vue'

globalThis.scanner = createApp(CameraDialog).use(createPinia()).mount('#app')
