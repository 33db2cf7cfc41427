import '@fontsource-variable/inter/opsz.css'
import './design/tokens.css'
import './design/base.css'
import './design/contrastThemes.css'
import './design/office/layout.css'
import { startApp } from './start'

startApp().catch((error: unknown) => {
  console.error(error)
  dispatchEvent(new Event('boot-failed')) // the start page says so and tries again
})
