/*
 * Reads and changes the look of the guest pages for the session's firm. Reading is open to each
 * caller that reaches the route, while changing needs an admin. The input is checked completely
 * before anything is logged or saved, so a refused colour or logo leaves the old look as it was.
 */
import { accentError } from '@vandrel/shared'
import { requireAdmin, type Subject } from '../core/subject'
import { readInput } from '../http/input'
import { invalid } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { brandingOf, saveBranding } from './branding'

/** 200 KB, as a data URL. */
const LOGO_LENGTH = 275_000

export default {
  routes(api) {
    api.get('/branding', (c) => c.json(brandingOf(c.var.session)))

    api.put('/branding', requireAdmin, async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const name = input.optionalText('name', { label: 'Der Name', max: 80 })
      const accent = input.optionalText('accent', { label: 'Die Farbe' })
      // Base64 makes 4 characters of 3 bytes: 204,800 bytes become 273,068 characters, which
      // leaves room for the prefix.
      const logo = input.optionalText('logo', { label: 'Das Logo', max: LOGO_LENGTH })
      // A missing or empty colour skips the check.
      const wrong = accent && accentError(accent)
      if (wrong) throw invalid('accent', wrong)
      if (logo && !/^data:image\/(png|jpeg|webp);base64,[\w+/=]+$/.test(logo))
        throw invalid('logo', 'Bitte ein PNG-, JPEG- oder WebP-Bild.')
      logged(session, 'Aussehen der Gast-Seiten geändert', () =>
        saveBranding(session, { name, accent, logo }),
      )
      return c.body(null, 204)
    })
  },
} satisfies Subject
