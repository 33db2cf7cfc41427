/*
 * Builds the standard folders that packs put together for their archive. Each exported function
 * returns a new record with new column lists, so a pack can spread it and override properties
 * without changing what another pack gets. Ordinary folders say which documents they take through
 * `docTypes` or `forms`, while smart folders carry a query instead. Columns come from the shared
 * field helpers or are made on the spot, and the two invoice folders share the rule for the
 * optional project column. Columns and child folders passed in by a caller are used as they are,
 * not copied.
 */
import type { DocTypeId } from '../documents/documentTypes'
import { FOLDER_FIELDS, makeFolderField, type FolderField } from '../folders/folderFields'
import type { SmartQuery } from '../folders/smartQuery'
import type { Tone } from '../look/tone'

/** How long documents are kept; the server knows the durations. */
export type RetentionClass =
  | 'buchung'
  | 'handelsbrief'
  | 'buecher'
  | 'dauerhaft'
  | 'lohn'
  | 'haftung'
  | 'handakte'
  | 'patientenakte'
  | 'fuenf_jahre'
  | 'arbeitszeit'
  | 'btm'
  | 'keine'

/** A folder that a trade's pack sets up in the archive. */
export interface PackFolder {
  /** Names the folder within its pack. */
  readonly key: string
  /**
   * What the user reads. Several builders let a pack change it while `key` stays fixed, so refer
   * to a folder by its key.
   */
  readonly name: string
  readonly icon: string
  readonly color: Tone
  readonly description?: string
  /** What is filed here. */
  readonly docTypes?: readonly DocTypeId[]
  /** Invoices received or sent. */
  readonly direction?: 'in' | 'out'
  /** A smart folder holds no documents of its own but finds them by its query. */
  readonly kind?: 'smart'
  /**
   * Belongs with `kind: 'smart'`. The type doesn't tie the two together, so a builder has to set
   * both.
   */
  readonly smartQuery?: SmartQuery
  /**
   * The builders below leave this out; a pack adds it by spreading the folder and setting
   * `retention` after the spread.
   */
  readonly retention?: RetentionClass
  /** Tags whose documents belong here. */
  readonly topics?: readonly string[]
  /** Titles of the forms whose submissions are filed here. */
  readonly forms?: readonly string[]
  /**
   * Keys must differ within one folder. A column reads the fact named by its `sourceKey`, which
   * may list alternatives separated by `|`, or else the one named by its key, so renaming a key
   * can cut a column off from its value.
   */
  readonly fields?: readonly FolderField[]
  readonly children?: readonly PackFolder[]
}

/**
 * Taken out of their object, these helpers are called without a `this` and must not depend on one.
 */
const { sender, invoiceNumber, grossOrDue, due, skontoDate, skontoPercent, paid, project } = FOLDER_FIELDS
const { docType, date, amount, subject, status, formName, submittedBy } = FOLDER_FIELDS

/**
 * Puts the seven fixed columns first, then the project, then the extra ones. `requireProject` only
 * counts together with `projectLabel`: without a label there is no project column to require. With
 * the label `Baustelle` and one extra column the folder has nine columns, without options seven.
 * An extra column must not repeat the key of a fixed one.
 */
export function incomingInvoicesFolder(
  extraFields: readonly FolderField[] = [],
  options: { name?: string; projectLabel?: string; requireProject?: boolean } = {},
): PackFolder {
  return {
    key: 'eingangsrechnungen',
    name: options.name ?? 'Eingangsrechnungen',
    icon: 'file-invoice-dollar',
    color: 'yellow',
    description: 'Rechnungen, Gutschriften und Mahnungen, die Du bezahlen musst.',
    docTypes: ['rechnung', 'gutschrift', 'mahnung'],
    direction: 'in',
    fields: [
      sender('Lieferant', true),
      invoiceNumber('Rechnungsnr.', true),
      grossOrDue('Betrag', true),
      due(),
      skontoDate(),
      skontoPercent(),
      paid(),
      ...projectColumn(options.projectLabel, options.requireProject),
      ...extraFields,
    ],
  }
}

/**
 * Takes the document type `rechnung` just as the incoming folder does, so `direction` is what
 * keeps the two apart. The first column shows the recipient, because the sender of these invoices
 * is the firm itself. The project stays optional here: no `required` is passed on, and there is no
 * option for it.
 */
export function outgoingInvoicesFolder(options: { projectLabel?: string } = {}): PackFolder {
  return {
    key: 'ausgangsrechnungen',
    name: 'Ausgangsrechnungen',
    icon: 'file-invoice',
    color: 'teal',
    description: 'Deine eigenen Rechnungen an Kunden – mit Blick auf den Zahlungseingang.',
    docTypes: ['rechnung'],
    direction: 'out',
    fields: [
      makeFolderField('recipient', 'Kunde', 'text', { sourceKey: 'recipient' }),
      invoiceNumber('Rechnungsnr.', true),
      grossOrDue('Betrag', true),
      due('Zahlungsziel'),
      paid(),
      ...projectColumn(options.projectLabel),
    ],
  }
}

/**
 * Without `topics` the property is missing altogether rather than present as `undefined`, since
 * spreading `undefined` adds nothing. An empty list would be kept. The columns have no
 * `sourceKey`, so their keys have to match the facts of the `vertrag` document type.
 */
export function contractsFolder(options: { name?: string; topics?: readonly string[] } = {}): PackFolder {
  return {
    key: 'vertraege',
    name: options.name ?? 'Verträge',
    icon: 'file-contract',
    color: 'violet',
    description:
      'Verträge mit Laufzeit, Kündigungsfrist und Kosten – ich passe auf, dass nichts still verlängert.',
    docTypes: ['vertrag'],
    ...(options.topics && { topics: options.topics }),
    fields: [
      makeFolderField('counterparty', 'Vertragspartner', 'text', { required: true }),
      makeFolderField('contract_type', 'Art', 'text'),
      makeFolderField('start_date', 'Beginn', 'date'),
      makeFolderField('end_date', 'Ende', 'date'),
      makeFolderField('cancellation_deadline', 'Kündigen bis', 'date'),
      makeFolderField('amount', 'Betrag', 'money'),
      makeFolderField('payment_interval', 'Zahlweise', 'text'),
    ],
  }
}

/**
 * The date to pay by and the date to object by are separate columns, because one notice can carry
 * both and they need not fall on the same day. A pack can change name and icon, but the key
 * `behoerden` stays.
 */
export function authoritiesFolder(options: { name?: string; icon?: string } = {}): PackFolder {
  return {
    key: 'behoerden',
    name: options.name ?? 'Behörden & Steuer',
    icon: options.icon ?? 'landmark',
    color: 'rose',
    description:
      'Bescheide vom Finanzamt, der Stadt und anderen Ämtern – mit Einspruchs- und Zahlungsfristen.',
    docTypes: ['bescheid'],
    fields: [
      sender('Behörde', true),
      subject(),
      makeFolderField('file_number', 'Aktenzeichen', 'text'),
      makeFolderField('amount_due', 'Zu zahlen', 'money'),
      makeFolderField('payment_due', 'Zahlen bis', 'date'),
      makeFolderField('objection_deadline', 'Einspruch bis', 'date'),
    ],
  }
}

/**
 * Statements and receipts share one amount column although they don't name their amount alike,
 * hence the alternatives in its `sourceKey`. When adding a document type here, check that these
 * alternatives cover its amount as well.
 */
export function bankFolder(options: { name?: string } = {}): PackFolder {
  return {
    key: 'bank',
    name: options.name ?? 'Bank & Belege',
    icon: 'building-columns',
    color: 'blue',
    description: 'Kontoauszüge, Quittungen und Kassenbons.',
    docTypes: ['kontoauszug', 'quittung'],
    fields: [
      sender('Bank / Händler'),
      date(),
      makeFolderField('amount', 'Betrag', 'money', { sourceKey: 'total_gross|balance|@amount' }),
      makeFolderField('category', 'Kategorie', 'text'),
    ],
  }
}

export function correspondenceFolder(options: { name?: string } = {}): PackFolder {
  return {
    key: 'korrespondenz',
    name: options.name ?? 'Korrespondenz',
    icon: 'envelope',
    color: 'gray',
    description: 'Briefe und Schreiben, auf die Du vielleicht antworten musst.',
    docTypes: ['brief'],
    fields: [
      sender(),
      subject(),
      makeFolderField('letter_date', 'Datum', 'date', { sourceKey: 'letter_date|@date' }),
      makeFolderField('reply_by', 'Antwort bis', 'date'),
    ],
  }
}

/**
 * The subfolder for staff forms is part of the result whatever the options say, and it comes
 * before the caller's `children`, which keep their order. `forms` goes to that subfolder, not to
 * the folder returned here: with `forms: ['Stundenzettel']` it is `personal-antraege` that
 * receives the timesheets.
 */
export function personnelFolder(
  options: { name?: string; forms?: readonly string[]; children?: readonly PackFolder[] } = {},
): PackFolder {
  return {
    key: 'personal',
    name: options.name ?? 'Personal',
    icon: 'users',
    color: 'blue',
    description: 'Lohnabrechnungen, Anträge und Meldungen Deines Teams.',
    docTypes: ['lohnabrechnung'],
    fields: [
      makeFolderField('employee', 'Mitarbeiter/in', 'person', {
        sourceKey: 'employee|mitarbeiter|submitted_by',
      }),
      makeFolderField('period', 'Monat', 'text'),
      makeFolderField('gross_pay', 'Brutto', 'money'),
      makeFolderField('net_pay', 'Netto', 'money'),
    ],
    children: [staffFormsFolder(options.forms), ...(options.children ?? [])],
  }
}

/**
 * A given list replaces the default one instead of adding to it, so a pack that passes only
 * `Stundenzettel` loses the three standard titles here. The default applies to `undefined` alone;
 * an empty list stays empty. There are no `docTypes`, because submissions get here by the title of
 * their form.
 */
function staffFormsFolder(
  forms: readonly string[] = ['Urlaubsantrag', 'Krankmeldung', 'Reisekosten / Spesen'],
): PackFolder {
  return {
    key: 'personal-antraege',
    name: 'Anträge & Meldungen',
    icon: 'clipboard-check',
    color: 'blue',
    description: 'Urlaubsanträge, Krankmeldungen, Reisekosten – alles, was über Formulare kommt.',
    forms,
    fields: [formName(), submittedBy(), date('Eingereicht'), status()],
  }
}

/**
 * Asks for reminders as well as invoices, but not for credit notes, which the incoming folder does
 * hold: they are nothing to pay. `direction: 'in'` keeps the firm's own unpaid invoices to its
 * customers out. Extra columns go to the end.
 */
export function openInvoicesSmartFolder(extraFields: readonly FolderField[] = []): PackFolder {
  return {
    key: 'offene-rechnungen',
    name: 'Offene Rechnungen',
    icon: 'clock',
    color: 'rose',
    description: 'Alles, was noch bezahlt werden muss – über alle Ordner hinweg.',
    kind: 'smart',
    smartQuery: { docTypes: ['rechnung', 'mahnung'], direction: 'in', unpaid: true },
    fields: [sender('Lieferant'), grossOrDue(), due(), ...extraFields],
  }
}

/**
 * The 14 days stand both in the description and in the query, so change them together.
 * `deadlineKinds` narrows the result to discount dates; without it other deadlines in the same
 * span would show up too.
 */
export function skontoSmartFolder(): PackFolder {
  return {
    key: 'skonto',
    name: 'Skonto läuft',
    icon: 'piggy-bank',
    color: 'yellow',
    description: 'Rechnungen, bei denen Du in den nächsten 14 Tagen noch Skonto ziehen kannst.',
    kind: 'smart',
    smartQuery: { deadlineKinds: ['skonto'], dueWithinDays: 14 },
    fields: [sender('Lieferant'), grossOrDue(), skontoDate(), skontoPercent()],
  }
}

/**
 * Sets no `dueWithinDays`, so a notice period counts however far off it is. The column keys are
 * those of `contractsFolder`, so both folders show the same facts of a contract.
 */
export function noticePeriodsSmartFolder(): PackFolder {
  return {
    key: 'kuendigungsfristen',
    name: 'Kündigungsfristen',
    icon: 'calendar-days',
    color: 'violet',
    description: 'Verträge mit offener Kündigungsfrist.',
    kind: 'smart',
    smartQuery: { docTypes: ['vertrag'], deadlineKinds: ['cancellation'] },
    fields: [
      makeFolderField('counterparty', 'Vertragspartner', 'text'),
      makeFolderField('end_date', 'Ende', 'date'),
      makeFolderField('cancellation_deadline', 'Kündigen bis', 'date'),
    ],
  }
}

/**
 * Filters by status alone, so documents of different types can stand side by side. That is why the
 * columns start with the type and otherwise show only general details such as sender, date and
 * amount.
 */
export function needsReviewSmartFolder(): PackFolder {
  return {
    key: 'braucht-dich',
    name: 'Braucht Dich',
    icon: 'circle-exclamation',
    color: 'rose',
    description: 'Hier bin ich unsicher und frage lieber nach.',
    kind: 'smart',
    smartQuery: { status: ['needs_review'] },
    fields: [docType(), sender(), date(), amount()],
  }
}

/**
 * `days` goes into the name, the description and the query alike, so text and result can't drift
 * apart: 30 gives `Fristen 30 Tage` and a query for 30 days, no argument gives 14. The key is
 * `fristen` for every span, so two of these folders in one pack would need different keys.
 */
export function deadlinesSmartFolder(days = 14): PackFolder {
  return {
    key: 'fristen',
    name: `Fristen ${days} Tage`,
    icon: 'bell',
    color: 'rose',
    description: `Alles mit einer offenen Frist in den nächsten ${days} Tagen.`,
    kind: 'smart',
    smartQuery: { dueWithinDays: days },
    fields: [docType(), sender(), date(), amount()],
  }
}

/** Only firms that name their projects have the column. */
function projectColumn(label: string | undefined, required?: boolean): FolderField[] {
  // Returns a list so that callers can spread it in place: one column with a label, none without.
  // An undefined `required` is handed on and leaves the choice to the `project` helper.
  return label ? [project(label, required)] : []
}
