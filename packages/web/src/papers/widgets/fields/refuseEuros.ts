import { namesEuros } from '@vandrel/shared'

/** In a paper of another currency, "328,50 €" would stand there as 328,50 DKK. */
export function refuseEuros(typed: string, currency?: string | null) {
  if (currency && currency !== 'EUR' && namesEuros(typed))
    throw new Error(`Der Beleg ist in ${currency}. Ändere erst die Währung auf EUR, dann den Betrag.`)
}
