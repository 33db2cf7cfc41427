import { defineAsyncComponent, h, type FunctionalComponent } from 'vue'
import { API_MESSAGES } from '@/api/errors'
import EButton from '@/design/buttons/EButton.vue'
import EEmpty from '@/design/states/EEmpty.vue'
import PaneSkeleton from './pane/PaneSkeleton.vue'

// A browser remembers a module that it couldn't fetch until the page is loaded anew.
const NotFetched: FunctionalComponent = () =>
  h(EEmpty, { icon: 'link-slash', title: 'Konnte nicht laden', text: API_MESSAGES.network }, () =>
    h(EButton, { variant: 'secondary', onClick: () => location.reload() }, () => 'Nochmal versuchen'),
  )
NotFetched.inheritAttrs = false

/** The pane brings the rich-text engine along, so it is fetched when the first document is shown. */
export const LazyEditorPane = defineAsyncComponent({
  loader: () => import('./EditorPane.vue'),
  loadingComponent: PaneSkeleton,
  errorComponent: NotFetched,
})
