import type { FolderNode } from '@vandrel/shared/wire/folders'
import { shallowRef } from 'vue'
import { isApiError } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { api } from '@/api/tables/api'
import { ignoring } from '@/platform/failures'
import { projectChoices } from '@/stores/cases'

const TAGS_MAX = 10

/** A folder of the archive, named by the way to it. */
export interface FolderOption {
  value: string
  label: string
  /** 0 at the top. */
  depth: number
}

const inDisplayOrder = (one: FolderNode, other: FolderNode) =>
  Number(other.isInbox) - Number(one.isInbox) ||
  (one.order ?? 0) - (other.order ?? 0) ||
  one.name.localeCompare(other.name, 'de')

/** The archive's folders as one list. A smart folder is a saved search: nothing is filed in it or below it. */
export function folderOptions(nodes: readonly FolderNode[], depth = 0, parentPath = ''): FolderOption[] {
  return nodes
    .filter(({ kind }) => kind !== 'smart')
    .toSorted(inDisplayOrder)
    .flatMap((node) => {
      const path = parentPath ? `${parentPath} › ${node.name}` : node.name
      const label = node.isInbox ? `${path} (Vandrel sortiert)` : path
      return [{ value: node.id, label, depth }, ...folderOptions(node.children, depth + 1, path)]
    })
}

export const parseRuleTags = (text: string): string[] =>
  [...new Set(text.split(/[,;\r\n]/).map((tag) => tag.trim()))].filter(Boolean).slice(0, TAGS_MAX)

/** Where mails can be filed. What can't be loaded leaves only the first choice of each list. */
export function useFilingChoices() {
  const folders = shallowRef<FolderOption[]>([])
  const projects = shallowRef<{ value: string; label: string }[]>([])

  async function loadFolders() {
    const tree = await ablageApi.folders.tree().catch(ignoring(isApiError))
    if (tree) folders.value = folderOptions(tree.items)
  }

  async function loadProjects() {
    const active = await api.cases.list({ status: 'active' }).catch(ignoring(isApiError))
    if (active)
      projects.value = projectChoices(active).toSorted((one, other) =>
        one.label.localeCompare(other.label, 'de'),
      )
  }

  return { folders, projects, loadFolders, loadProjects }
}
