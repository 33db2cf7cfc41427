/*
 * Supplies the `vermieter` pack with actions for people who let property: rent received, rent
 * increases, service charges, deposits, defects and tax. The entries are data for defineActions
 * and reach the rest of the program through ACTIONS_BY_PACK. No entry sets roles, unlike those of
 * the electrical trade. Prompts that touch money or tenants ask for suggestions, drafts or a
 * confirmation instead of a finished step, and `produces` names the matching kinds of result, so
 * wording and `produces` should change together.
 */
import { defineActions, makeInput, optionalInput } from '../actionKit'

/**
 * `jahr` is a text input here, which is what allows "[[ für {jahr}]]". Made a period, it would
 * fail the catalogue test: the text before the placeholder ends in " für ", and the fault would
 * read "vm-anlage-v: jahr". The comma in "[[, Vergleichsmiete {vergleichsmiete}]]" sits inside the
 * brackets, so that none is left dangling without a value. „Mängel & Reparaturen“ has to match a
 * folder or form name of the pack, which a test checks. Legal limits appear in description and
 * prompt alike, such as the three Kaltmieten for a deposit, so change both.
 */
export const LANDLORD_ACTIONS = defineActions(
  ['vermieter'],
  [
    {
      id: 'vm-mieteingaenge',
      title: 'Welche Miete fehlt?',
      icon: 'money-bill-transfer',
      category: 'objekte',
      description: 'Kontoauszug gegen die Sollmieten – was ist da, was fehlt, seit wann.',
      jobs: ['steuer'],
      keywords: ['miete', 'mieteingang', 'rückstand', 'mieter zahlt nicht', 'mietrückstand', 'miete offen'],
      inputs: [makeInput.period('zeitraum', 'Zeitraum', { default: 'dieser-monat' })],
      prompt:
        'Gleich die Mieteingänge {zeitraum} mit den Sollmieten ab: Welche Wohnung hat bezahlt, wo fehlt etwas und seit wann? Vorschläge zum Bestätigen, nichts automatisch markieren.',
      produces: ['table', 'confirm'],
      schedulable: true,
    },
    {
      id: 'vm-mieterhoehung-rechnen',
      title: 'Darf ich die Miete erhöhen?',
      icon: 'percent',
      category: 'objekte',
      description: 'Wartefrist, Kappungsgrenze (20 % oder 15 %) und Vergleichsmiete – mit Briefentwurf.',
      jobs: ['vertraege'],
      keywords: ['mieterhöhung', 'kappungsgrenze', 'mietspiegel', 'miete anpassen', 'mehr miete'],
      inputs: [
        makeInput.text('wohnung', 'Welche Wohnung?', { placeholder: 'z. B. Wohnung 3' }),
        optionalInput(makeInput.text('vergleichsmiete', 'Vergleichsmiete laut Mietspiegel')),
      ],
      prompt:
        'Prüf für {wohnung}, ob und wann eine Mieterhöhung nach § 558 BGB geht: letzte Erhöhung, 15-Monats-Sperre, Kappungsgrenze[[, Vergleichsmiete {vergleichsmiete}]]. Rechne den Höchstbetrag und mach einen Briefentwurf. Hinweis: fachlich prüfen.',
      produces: ['draft'],
    },
    {
      id: 'vm-nk-entwurf',
      title: 'Nebenkostenabrechnung vorbereiten',
      icon: 'coins',
      category: 'objekte',
      description: 'Rechnungen des Jahres sammeln, nach Fläche oder Personen verteilen, Entwurf je Mieter.',
      jobs: ['steuer'],
      keywords: ['nebenkosten', 'betriebskosten', 'abrechnung', 'nk', 'heizkosten', 'umlage'],
      inputs: [
        makeInput.text('haus', 'Welches Haus?', { placeholder: 'z. B. Lindenstraße 4' }),
        optionalInput(makeInput.text('jahr', 'Jahr')),
      ],
      prompt:
        'Bereite die Nebenkostenabrechnung für {haus}[[ für {jahr}]] vor: umlagefähige Rechnungen je Kostenart sammeln, fehlende Belege nennen, nach Umlageschlüssel verteilen, Entwurf je Mieter mit Frist (§ 556 Abs. 3 BGB). Nichts verschicken.',
      produces: ['table', 'draft', 'deadlines'],
    },
    {
      id: 'vm-kaution',
      title: 'Kaution prüfen',
      icon: 'piggy-bank',
      category: 'objekte',
      description: 'Höchstens drei Kaltmieten, getrennt angelegt, Rückgabe nach dem Auszug.',
      jobs: ['vertraege'],
      keywords: ['kaution', 'mietsicherheit', 'kaution zurückzahlen', 'auszug'],
      inputs: [makeInput.text('wohnung', 'Welche Wohnung?', { placeholder: 'z. B. Wohnung 3' })],
      prompt:
        'Prüf die Kaution für {wohnung}: höchstens drei Kaltmieten (§ 551 BGB), getrennt angelegt? Bei Auszug: Frist zur Abrechnung vorschlagen. Hinweis: fachlich prüfen.',
      produces: ['notice', 'deadlines'],
    },
    {
      id: 'vm-maengel-link',
      title: 'Mängel-Link für Mieter',
      icon: 'house-crack',
      category: 'objekte',
      description: 'Ein Link, über den Mieter Mängel mit Foto melden – daraus wird eine Aufgabe.',
      jobs: ['kunden'],
      keywords: ['mangel', 'mängel', 'link', 'schaden melden', 'reparatur'],
      inputs: [makeInput.text('haus', 'Für welches Haus?', { placeholder: 'z. B. Lindenstraße 4' })],
      prompt:
        'Mach für {haus} einen Briefkasten-Link auf den Ordner „Mängel & Reparaturen“ (90 Tage gültig), über den Mieter Mängel mit Fotos schicken. Zeig mir den Link zum Bestätigen und einen kurzen Aushang-Text.',
      produces: ['confirm', 'draft'],
    },
    {
      id: 'vm-anlage-v',
      title: 'Anlage V für die Steuer',
      icon: 'calculator',
      category: 'steuer',
      description: 'Einnahmen und Werbungskosten des Jahres als Liste für die Steuerberatung.',
      jobs: ['steuer'],
      keywords: ['anlage v', 'steuer', 'werbungskosten', 'steuererklärung', 'vermietung', 'mieteinnahmen'],
      inputs: [optionalInput(makeInput.text('jahr', 'Jahr'))],
      prompt:
        'Stell die Anlage V[[ für {jahr}]] zusammen: Mieteinnahmen, Umlagen und Werbungskosten je Kategorie, Rechnungen ohne Kategorie nennen. Als Liste für die Steuerberatung. Keine Steuerberatung, AfA nur als Hinweis.',
      produces: ['table', 'documents'],
      schedulable: true,
    },
  ],
)
