/*
 * Manages rental units and the orders given to craftsmen, including the documents linked to an
 * order. `units` and `orders` stand outside the two objects because each serves both as the public
 * list and as the lookup with which creating recognises an entry already made. Changes to an order
 * answer with the order, so a caller can show its new state without loading the list again.
 */
import type { CraftsmanOrderStatus } from '@vandrel/shared'
import type {
  Allocation,
  AllocationRequest,
  CraftsmanOrder,
  CraftsmanOrderDetails,
  CraftsmanOrderRole,
  HvUnit,
  HvUnitDetails,
  InvoiceSuggestion,
} from '@vandrel/shared/wire/rental'
import { apiRequest, uploadDocument } from '../client'
import { path } from '../path'
import { inList, post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'

const units = (signal?: AbortSignal) =>
  apiRequest<{ items: HvUnit[] }>('GET', '/api/hv/units', { signal }).then(usablePage)

const orders = (signal?: AbortSignal) =>
  apiRequest<{ items: CraftsmanOrder[] }>('GET', '/api/hv/auftraege', { signal }).then(usablePage)

/** The rental units of a property management. */
export const hvApi = {
  units,
  // The lookup compares the fields that were sent, so the unit is found by its own details and
  // needs no id.
  create: (unit: HvUnitDetails) => post<unknown>('/api/hv/units', unit, inList(units, unit)),
  update: (id: string, unit: HvUnitDetails) =>
    apiRequest<unknown>('PUT', path`/api/hv/units/${id}`, { body: unit }),
  remove: (id: string) => apiRequest<unknown>('DELETE', path`/api/hv/units/${id}`),
  umlage: (request: AllocationRequest) =>
    post<Allocation>('/api/hv/umlage/objekt', request, 'same').then(usableRecord),
}

/** Orders that a property management gives to craftsmen. */
export const craftsmanOrdersApi = {
  list: orders,
  // The status isn't part of the request. The lookup adds it, so an order with the same details
  // that has moved on to another status isn't taken for the new one.
  create: (order: CraftsmanOrderDetails) =>
    post<CraftsmanOrder>('/api/hv/auftraege', order, inList(orders, { ...order, status: 'beauftragt' })).then(
      usableRecord,
    ),
  update: (id: string, status: CraftsmanOrderStatus) =>
    apiRequest<CraftsmanOrder>('PATCH', path`/api/hv/auftraege/${id}`, { body: { status } }).then(
      usableRecord,
    ),
  /** Linking an invoice settles the order. */
  link: (id: string, documentId: string, rolle: CraftsmanOrderRole) =>
    post<CraftsmanOrder>(path`/api/hv/auftraege/${id}/dokumente`, { documentId, rolle }, 'same').then(
      usableRecord,
    ),
  /** The server knows a picture that it has already. */
  async addPhoto(id: string, photo: File) {
    // The upload comes first because linking needs the document's id. If it fails, the order stays
    // as it was; if only linking fails, the photo is already uploaded.
    const { document } = await uploadDocument(photo)
    return craftsmanOrdersApi.link(id, document.id, 'foto')
  },
  unlink: (id: string, documentId: string) =>
    apiRequest<CraftsmanOrder>('DELETE', path`/api/hv/auftraege/${id}/dokumente/${documentId}`).then(
      usableRecord,
    ),
  // The suggestions change nothing by themselves; an invoice is attached through `link`.
  vorschlaege: (id: string) =>
    apiRequest<{ items: InvoiceSuggestion[] }>('GET', path`/api/hv/auftraege/${id}/vorschlaege`).then(
      usablePage,
    ),
}
