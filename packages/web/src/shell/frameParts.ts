import { defineAsyncComponent, type Component } from 'vue'

/**
 * Parts of the frame that belong to subjects of their own. The frame keeps a place for each; one that has no
 * loader here yet shows nothing.
 */
const LOADERS = {
  ConversationList: null,
  NotificationBell: null,
  UploadStatus: null,
  TeamUnreadBadge: null,
  CommandPalette: null,
  SiteModeBar: null,
  HandwritingSheet: null,
  NewSheet: null,
  DropOverlay: null,
  GuideLayer: null,
} satisfies Record<string, null | (() => Promise<Component>)>

export type FramePartName = keyof typeof LOADERS

const components = new Map(
  Object.entries<null | (() => Promise<Component>)>(LOADERS).flatMap(([name, load]) =>
    load ? [[name, defineAsyncComponent(load)] as const] : [],
  ),
)

export const framePart = (name: FramePartName): Component | null => components.get(name) ?? null
