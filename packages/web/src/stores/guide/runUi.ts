import {
  parseAppearancePatch,
  uiIntentHref,
  validateUiIntent,
  type CanvasTarget,
  type CanvasTargetKind,
} from '@vandrel/shared'
import { isChatPath } from '@/platform/links'
import { useAppearanceStore } from '../device/appearance'
import { canvasRoute, openCanvas, type CanvasItem } from '../shell/useCanvas'
import { goToRoute, guideRouter } from './guideRouter'
import { showSpot } from './tour'

const CANVAS_ITEMS: Record<CanvasTargetKind, (id: string) => CanvasItem> = {
  document: (documentId) => ({ kind: 'document', documentId }),
  folder: (folderId) => ({ kind: 'folder', folderId }),
  draft: (editorDocId) => ({ kind: 'draft', editorDocId }),
  form: (formId) => ({ kind: 'form', formId }),
}

/** Where a screen shows a place only in one of its views. */
const SPOT_ROUTES = new Map([
  ['team-urlaub', '/kalender?ansicht=team'],
  ['team-krank', '/kalender?ansicht=team'],
])

/** Does what the assistant asks of the interface. False when that is not allowed, or can't be done. */
export async function runUi(received: unknown): Promise<boolean> {
  const intent = validateUiIntent(received)
  if (!intent) return false

  switch (intent.action) {
    case 'navigate': {
      const router = guideRouter()
      await router?.navigate(uiIntentHref(intent))
      return router !== null
    }
    case 'appearance': {
      const change = parseAppearancePatch(intent.target)
      if (change) useAppearanceStore().applyRemote(change)
      return change !== null
    }
    case 'open_canvas':
      await showTarget(intent.target)
      return true
    case 'spotlight':
      await goToRoute(SPOT_ROUTES.get(intent.target) ?? intent.route)
      showSpot(intent.target, intent.text)
      return true
  }
}

/** Only the chat has a canvas: elsewhere the thing opens as a page. */
async function showTarget(target: CanvasTarget) {
  const [kind, id] = target.split(':') as [CanvasTargetKind, string]
  const item = CANVAS_ITEMS[kind](id)
  const router = guideRouter()
  if (!router || isChatPath(router.path())) return openCanvas(item)
  const route = canvasRoute(item)
  if (route) await router.navigate(route)
}
