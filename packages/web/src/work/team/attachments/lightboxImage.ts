export interface LightboxImage {
  /** The attachment's; without it `url` leads to a picture on this device. */
  id?: string
  fileName: string
  url?: string
}
