import { isVNode, type VNode } from 'vue'

/** The first element that a node draws, also through components and fragments. */
export function firstElement(node: VNode): Element | null {
  if (node.component) return firstElement(node.component.subTree)
  if (node.el instanceof Element) return node.el
  if (!Array.isArray(node.children)) return null
  for (const child of node.children) {
    const found = isVNode(child) ? firstElement(child) : null
    if (found) return found
  }
  return null
}
