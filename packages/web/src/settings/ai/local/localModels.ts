/**
 * Lists the language models offered for the browser and suggests one for the device at hand.
 * `deviceCaps` reads WebGPU, memory and cores from the navigator, and `recommendLocalModel` holds
 * them against each entry's `minRamGb`. It picks by position, so the list must stay ordered from
 * the smallest model to the largest.
 */
export interface LocalModel {
  id: string
  label: string
  name: string
  /** The size of the download, roughly. */
  mb: number
  dtype: 'q4f16'
  /** The device's memory from which on it fits. */
  minRamGb: number
  hint: string
}

export interface DeviceCaps {
  webgpu: boolean
  ramGb: number
  cores: number
}

export const LOCAL_MODELS = [
  {
    id: 'onnx-community/Qwen2.5-0.5B-Instruct',
    label: 'Blitz',
    name: 'Qwen2.5 0.5B',
    mb: 500,
    dtype: 'q4f16',
    minRamGb: 4,
    hint: 'Kurze Antworten, auch auf schwachen Geräten',
  },
  {
    id: 'onnx-community/Llama-3.2-1B-Instruct-q4f16',
    label: 'Schnell',
    name: 'Llama 3.2 1B',
    mb: 1100,
    dtype: 'q4f16',
    minRamGb: 6,
    hint: 'Zusammenfassen und kurze Texte',
  },
  {
    id: 'onnx-community/Qwen2.5-1.5B-Instruct',
    label: 'Ausgewogen',
    name: 'Qwen2.5 1.5B',
    mb: 1300,
    dtype: 'q4f16',
    minRamGb: 8,
    hint: 'Deutsch am besten, braucht mehr Speicher',
  },
] as const satisfies readonly LocalModel[]

export const findLocalModel = (id: string): LocalModel | null =>
  LOCAL_MODELS.find((model) => model.id === id) ?? null

/**
 * From 1000 MB on the size turns into gigabytes with at most one decimal: 1100 gives `ca. 1,1 GB`,
 * 500 stays `ca. 500 MB`.
 */
export function formatModelSize(mb: number): string {
  if (mb < 1000) return `ca. ${mb} MB`
  return `ca. ${(mb / 1000).toLocaleString('de-DE', { maximumFractionDigits: 1 })} GB`
}

const device = () => navigator as Navigator & { gpu?: unknown; deviceMemory?: number }

export const hasWebGpu = () => !!device().gpu

/**
 * A browser that doesn't report its memory counts as 8 GB, and one without a core count as 4
 * cores.
 */
export const deviceCaps = (): DeviceCaps => ({
  webgpu: hasWebGpu(),
  ramGb: device().deviceMemory || 8,
  cores: device().hardwareConcurrency || 4,
})

/** The largest model only for a strong device; else the middle one, where it fits. */
export function recommendLocalModel({ webgpu, ramGb, cores } = deviceCaps()): LocalModel | null {
  if (!webgpu) return null
  const fitting = LOCAL_MODELS.filter(({ minRamGb }) => minRamGb <= ramGb)
  // With 6 GB two models fit and the second is taken. With 4 GB `fitting[1]` is undefined, so the
  // smallest steps in, as it does when nothing fits.
  return (ramGb >= 8 && cores >= 8 ? fitting.at(-1) : fitting[1]) ?? LOCAL_MODELS[0]
}
