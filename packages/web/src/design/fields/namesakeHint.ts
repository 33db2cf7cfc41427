import { isSameName } from '@/platform/changedFields'

/** For the name of something new: a colleague may just have made it. `others` are those that there are by now. */
export const namesakeHint = (name: string, others: readonly { name?: string | null }[]) =>
  name.trim() && others.some((one) => isSameName(one.name ?? '', name))
    ? `„${name.trim()}“ gibt es schon.`
    : undefined
