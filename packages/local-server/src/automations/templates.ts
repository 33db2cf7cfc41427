import { invoiceApprovalWorkflow, taskOnFilingWorkflow, type WorkflowTemplate } from '@vandrel/shared'

/** Ready-made workflows that this server can run. */
export const TEMPLATES: Readonly<Record<string, WorkflowTemplate>> = {
  'grosse-rechnungen': invoiceApprovalWorkflow(5000, 'owner', 'Freigabe Geschäftsführung'),
  'mahnung-klaeren': taskOnFilingWorkflow(
    'Mahnungen sofort klären',
    'mahnung',
    'Mahnung klären',
    2,
    'Legt zu jeder Mahnung eine Aufgabe an.',
  ),
  'ware-pruefen': taskOnFilingWorkflow(
    'Ware prüfen',
    'lieferschein',
    'Ware mit dem Lieferschein vergleichen',
    1,
    'Erinnert bei jedem Lieferschein an die Kontrolle.',
  ),
  'vertrag-ansehen': taskOnFilingWorkflow(
    'Neue Verträge ansehen',
    'vertrag',
    'Laufzeit und Kündigungsfrist prüfen',
    7,
    'Lässt Dich jeden neuen Vertrag einmal durchgehen.',
  ),
}
