export const LEAST_PASSWORD_LENGTH = 10

const characterClasses = [/[a-zäöüß]/, /[A-ZÄÖÜ]/, /\d/, /[^\wäöüßÄÖÜ]/]

/** 0 empty, 1 too short, 2 fair, 3 strong: by mixture or by length. */
export function passwordStrength(password: string, minimum = LEAST_PASSWORD_LENGTH): 0 | 1 | 2 | 3 {
  if (!password) return 0
  if (password.length < minimum) return 1
  const classes = characterClasses.filter((pattern) => pattern.test(password)).length
  return classes >= 3 || password.length >= minimum + 6 ? 3 : 2
}
