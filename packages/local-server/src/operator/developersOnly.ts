import type { MiddlewareHandler } from 'hono'
import type { SignedIn } from '../core/subject'
import { notFound } from '../http/refusal'

/** For everybody else these pages don't exist. */
export const developersOnly: MiddlewareHandler<SignedIn> = async (c, next) => {
  if (!c.var.session.account.developer) throw notFound()
  await next()
}
