import { defineAsyncComponent, type Component } from 'vue'
import { byFileName } from '@/platform/byFileName'

/** Parts of the frame that belong to subjects of their own. The frame keeps a place for each. */
const NAMES = [
  'ConversationList',
  'NotificationBell',
  'NotificationWatch',
  'UploadStatus',
  'TeamUnreadBadge',
  'CommandPalette',
  'SandboxBanner',
  'SpaceBanner',
  'SiteModeBar',
  'HandwritingSheet',
  'NewSheet',
  'DropOverlay',
  'GuideLayer',
] as const

export type FramePartName = (typeof NAMES)[number]

// The build reads this pattern as text, so it can't be made from the names above.
const loaderOf = byFileName(
  import.meta.glob<Component>([
    '../**/{ConversationList,NotificationBell,NotificationWatch,UploadStatus,TeamUnreadBadge,CommandPalette}.vue',
    '../**/{SandboxBanner,SpaceBanner,SiteModeBar,HandwritingSheet,NewSheet,DropOverlay,GuideLayer}.vue',
  ]),
)

const PARTS = new Map(NAMES.map((name) => [name, defineAsyncComponent(loaderOf(name))]))

/** The component in the file of this name. */
export const framePart = (name: FramePartName) => PARTS.get(name)
