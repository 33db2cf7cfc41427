/*
 * Gives a demo office three clients whose details differ on purpose in what falls due. One has
 * monthly returns with the extension of time, one has quarterly returns without it, and one is a
 * person with nothing but a yearly income tax return. They are added one after the other in the
 * owner's session.
 */
import type { TaxClientDetails } from '@vandrel/shared/wire/taxClients'
import type { OtherDemos } from '../core/subject'
import { packsOf } from '../packs/projectFolders'
import { addClient } from './clients'

const CLIENTS: TaxClientDetails[] = [
  {
    name: 'Gärtnerei Blum GmbH',
    kind: 'firma',
    email: 'buero@gaertnerei-blum.example',
    steuernummer: '65003/12345',
    beraterNr: '1234567',
    mandantNr: '10001',
    ustRhythmus: 'monat',
    dauerfrist: true,
    lohnRhythmus: 'monat',
    erklaerungen: ['ust', 'gewst', 'kst'],
  },
  {
    name: 'Café Sonntag',
    kind: 'firma',
    email: null,
    steuernummer: '65003/54321',
    beraterNr: null,
    mandantNr: '10002',
    ustRhythmus: 'quartal',
    dauerfrist: false,
    lohnRhythmus: 'quartal',
    erklaerungen: ['ust', 'gewst', 'est'],
  },
  {
    name: 'Karla Wiemer',
    kind: 'person',
    email: 'karla.wiemer@post.example',
    steuernummer: null,
    beraterNr: null,
    mandantNr: null,
    ustRhythmus: 'keine',
    dauerfrist: false,
    lohnRhythmus: 'keine',
    erklaerungen: ['est'],
  },
]

/**
 * The packs are read once, before the loop, and handed to each addClient call.
 */
export async function addDemoTax({ owner }: OtherDemos['foundation']) {
  const packs = await packsOf(owner)
  for (const client of CLIENTS) addClient(owner, packs, client)
}
