import type { AuthSession, FirstPasswordChallenge, LoginChallenge } from '@vandrel/shared/wire/session'
import { post } from '../post'

type SignInAnswer = AuthSession | LoginChallenge | FirstPasswordChallenge

export const signIn = (body: { email: string; password: string }, signal?: AbortSignal) =>
  post<SignInAnswer>('/api/auth/login', body, 'same', { signal, auth: false })

/** For an account or a password whose answer got lost: if it was made, it opens. */
export async function signInWith(email: string, password: string) {
  const answer = await signIn({ email, password })
  return 'mustSetPassword' in answer ? undefined : answer
}
