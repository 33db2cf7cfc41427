import type { Component } from 'vue'
import { lazySheet } from '@/design/sheets/lazySheet'

const [load] = Object.values(
  import.meta.glob<{ default: Component }>('../../../automation/actions/ActionBrowserDialog.vue'),
)

/** The sheet with the whole action library. Without it, the ways that lead to it don't show. */
export const ActionBrowser = load ? lazySheet(load) : null
