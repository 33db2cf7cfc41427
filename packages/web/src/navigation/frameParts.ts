import { defineAsyncComponent, type Component } from 'vue'
import { byFileName } from '@/platform/byFileName'

/** Parts of the frame that belong to subjects of their own. The frame keeps a place for each. */
export type FramePartName =
  | 'ConversationList'
  | 'NotificationBell'
  | 'UploadStatus'
  | 'TeamUnreadBadge'
  | 'CommandPalette'
  | 'SiteModeBar'
  | 'HandwritingSheet'
  | 'NewSheet'
  | 'DropOverlay'
  | 'GuideLayer'

// The build reads this pattern as text, so it can't be made from the names above.
const LOADERS = byFileName(
  import.meta.glob<Component>([
    '../**/{ConversationList,NotificationBell,UploadStatus,TeamUnreadBadge,CommandPalette}.vue',
    '../**/{SiteModeBar,HandwritingSheet,NewSheet,DropOverlay,GuideLayer}.vue',
  ]),
)

const COMPONENTS = new Map([...LOADERS].map(([name, load]) => [name, defineAsyncComponent(load)]))

/** The component in the file of this name; without such a file the place shows nothing. */
export const framePart = (name: FramePartName): Component | null => COMPONENTS.get(name) ?? null
