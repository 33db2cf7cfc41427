import { byFileName } from '@/platform/byFileName'

const screenIn = byFileName(
  import.meta.glob(['../**/*View.vue', '!../**/*CardView.vue', '!../**/{TeamAbsence,Ablaeufe}View.vue']),
)

/**
 * The loader of the screen in the file of this name, in whichever room it lies. Routes that name the same screen
 * share it: moving between them keeps it and changes only its parameters.
 */
export const screen = (name: `${string}View`) => screenIn(name)
