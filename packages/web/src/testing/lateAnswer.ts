/** An answer that the test gives when it likes. */
export function lateAnswer<Answer>() {
  let give!: (answer: Answer) => void
  let refuse!: (failure: unknown) => void
  const promise = new Promise<Answer>((resolve, reject) => ([give, refuse] = [resolve, reject]))
  return { promise, give, refuse }
}
