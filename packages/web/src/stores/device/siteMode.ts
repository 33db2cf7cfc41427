import { readonly, ref } from 'vue'
import { readLocalText, writeLocalText } from '@/platform/localText'

const SITE_MODE_KEY = 'zandro.baustelle'

/** What the big buttons write before what is dictated. */
export const SITE_WORDS = { defect: 'Mangel', diary: 'Bautagebuch' }

/** Whether more is written than the word of a button that was pressed by mistake. */
export const isBegun = (question: string) => !['', ...Object.values(SITE_WORDS)].includes(question.trim())

const isOn = ref(false)

/** For work outside: larger text, more contrast and a bar of big buttons. It belongs to the device. */
export const siteMode = readonly(isOn)

function apply(on: boolean) {
  isOn.value = on
  if (on) document.documentElement.dataset.site = 'on'
  else delete document.documentElement.dataset.site
}

export function setSiteMode(on: boolean) {
  apply(on)
  writeLocalText(SITE_MODE_KEY, on ? '1' : null)
}

apply(readLocalText(SITE_MODE_KEY) === '1')
