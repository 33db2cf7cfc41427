/*
 * Holds the entries of a sheet as constant data and derives the union of their keys from it, so
 * that list and type can't drift apart.
 */
import type { Tone } from '@vandrel/shared'

/** What one can begin from the "Neu" sheet. */
export const NEW_CHOICES = [
  {
    key: 'chat',
    icon: 'comment',
    tone: 'yellow',
    label: 'Mit Vandrel sprechen',
    hint: 'Fragen, schreiben, ablegen – einfach sagen',
  },
  {
    key: 'camera',
    icon: 'camera',
    tone: 'yellow',
    label: 'Fotografieren',
    hint: 'Belege, Lieferscheine – mehrere Seiten',
  },
  {
    key: 'upload',
    icon: 'file-arrow-up',
    tone: 'teal',
    label: 'Dateien hochladen',
    hint: 'PDF, Foto, XML – ich lege sie ab',
  },
  {
    key: 'form',
    icon: 'clipboard-check',
    tone: 'violet',
    label: 'Formular ausfüllen',
    hint: 'z. B. Urlaubsantrag, aus einem Satz',
  },
  {
    key: 'handwriting',
    icon: 'pen-nib',
    tone: 'yellow',
    label: 'Handschrift lesen',
    hint: 'Notiz oder Papierformular – Du prüfst vorher',
  },
  {
    key: 'document',
    icon: 'file-pen',
    tone: 'gray',
    label: 'Dokument schreiben',
    hint: 'Brief, Angebot oder Notiz',
  },
  {
    key: 'workflow',
    icon: 'diagram-project',
    tone: 'gray',
    label: 'Ablauf anlegen',
    hint: 'Freigaben und Aufgaben automatisieren',
  },
] as const satisfies { key: string; icon: string; tone: Tone; label: string; hint: string }[]

/**
 * Because of "as const" each key keeps its literal type, and this becomes 'chat' | 'camera' |
 * 'upload' and so on instead of string. An entry added to the list widens the union by itself, and
 * "satisfies" checks its shape without widening the literals.
 */
export type NewChoice = (typeof NEW_CHOICES)[number]['key']
