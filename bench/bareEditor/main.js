/*
 * Gives the page `showText`, which opens a bare Tiptap editor in the body.
 */
import { Editor } from '@tiptap/core'
import { StarterKit } from '@tiptap/starter-kit'

window.showText = (content) => void new Editor({ element: document.body, extensions: [StarterKit], content })
