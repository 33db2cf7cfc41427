/**
 * Builds a small invoice as XML text, with one template filling in both seller and buyer. Names go
 * in unescaped, so they must be free of `&` and `<`. The amounts depend on each other, so changing
 * one means changing those after it: lines of 110.10 and 0.20 make 110.30, less the allowance of
 * 10.30 is 100.00, plus 19.00 tax is 119.00, less 20.00 prepaid leaves 99.00 to pay.
 */
const party = (name: string) => `<Party>
    <PostalAddress><Country><IdentificationCode>DE</IdentificationCode></Country></PostalAddress>
    <PartyLegalEntity><RegistrationName>${name}</RegistrationName></PartyLegalEntity>
    <Contact><ElectronicMail>post@beispiel.example</ElectronicMail></Contact>
  </Party>`

/** An XRechnung with just enough in it to keep the rules that this server checks. */
export const sampleInvoice = `<?xml version="1.0" encoding="UTF-8"?>
<Invoice>
  <CustomizationID>urn:cen.eu:en16931:2017#compliant#urn:xeinkauf.de:kosit:xrechnung_3.0</CustomizationID>
  <ID>R-17</ID>
  <IssueDate>2026-03-05</IssueDate>
  <InvoiceTypeCode>380</InvoiceTypeCode>
  <DocumentCurrencyCode>EUR</DocumentCurrencyCode>
  <BuyerReference>Küche Hofer</BuyerReference>
  <AccountingSupplierParty>${party('Glas Mayr')}</AccountingSupplierParty>
  <AccountingCustomerParty>${party('Tischlerei Kessler')}</AccountingCustomerParty>
  <PaymentMeans><PaymentMeansCode>58</PaymentMeansCode></PaymentMeans>
  <TaxTotal><TaxAmount>19.00</TaxAmount></TaxTotal>
  <LegalMonetaryTotal>
    <LineExtensionAmount>110.30</LineExtensionAmount>
    <TaxExclusiveAmount>100.00</TaxExclusiveAmount>
    <TaxInclusiveAmount>119.00</TaxInclusiveAmount>
    <AllowanceTotalAmount>10.30</AllowanceTotalAmount>
    <PrepaidAmount>20.00</PrepaidAmount>
    <PayableAmount>99.00</PayableAmount>
  </LegalMonetaryTotal>
  <InvoiceLine><LineExtensionAmount>110.10</LineExtensionAmount></InvoiceLine>
  <InvoiceLine><LineExtensionAmount>0.20</LineExtensionAmount></InvoiceLine>
</Invoice>`
