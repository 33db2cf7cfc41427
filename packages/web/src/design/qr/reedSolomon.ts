/*
 * Reed–Solomon error correction over the field of 256 elements that QR codes use.
 */
const FIELD = 0x11d

const powers: number[] = []
const logarithms: number[] = []
for (let exponent = 0, value = 1; exponent < 255; exponent++) {
  powers[exponent] = value
  logarithms[value] = exponent
  value <<= 1
  if (value > 255) value ^= FIELD
}

const multiply = (a: number, b: number) => (a && b ? powers[(logarithms[a]! + logarithms[b]!) % 255]! : 0)

/** Coefficients below the leading 1 of the polynomial with the roots 2⁰ … 2ⁿ⁻¹. */
function generatorPolynomial(degree: number): number[] {
  let polynomial = [1]
  for (let root = 0; root < degree; root++) {
    polynomial = [...polynomial, 0].map(
      (coefficient, i) => coefficient ^ multiply(polynomial[i - 1] ?? 0, powers[root]!),
    )
  }
  return polynomial.slice(1)
}

/** The codewords that let a reader repair `data`. */
export function errorCorrection(data: readonly number[], length: number): number[] {
  const generator = generatorPolynomial(length)
  let remainder = new Array<number>(length).fill(0)
  for (const codeword of data) {
    const factor = codeword ^ remainder[0]!
    remainder = generator.map((coefficient, i) => (remainder[i + 1] ?? 0) ^ multiply(coefficient, factor))
  }
  return remainder
}
