/** The id that a firm gives a storage location of its own: "nas-keller". */
export const STORAGE_ID_PATTERN = /^[a-z0-9][a-z0-9-]{1,39}$/

/** The name under which the access to it is kept, in capitals: "NAS_KELLER". */
export const CREDENTIAL_REF_PATTERN = /^[A-Z][A-Z0-9_]{1,40}$/
