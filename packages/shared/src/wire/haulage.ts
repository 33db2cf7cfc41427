export interface DrivingFinding {
  /** `verstoss` for a breach of the rules; any other value is a remark. */
  severity: string
  at: string
  text: string
  law: string
}

export interface DriverReport {
  driver: string
  from: string
  to: string
  drivingHours: number
  findings: DrivingFinding[]
}

export interface DrivingCheckResult {
  drivers: DriverReport[]
  /** Lines of the file that could not be read. */
  skipped: { line: number; reason: string }[]
  source: string
}
