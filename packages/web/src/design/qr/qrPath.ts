import type { QrMatrix } from './encodeQr'

/** Modules that stay empty around a symbol, so that readers find it. */
export const QUIET_ZONE = 4

/** All dark modules as one SVG path. */
export function qrPath({ modules }: Pick<QrMatrix, 'modules'>, quietZone = QUIET_ZONE): string {
  return modules
    .flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x + quietZone},${y + quietZone}h1v1h-1z` : '')))
    .join('')
}
