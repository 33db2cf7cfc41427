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

/** A line of the file that could not be read. */
export interface SkippedLine {
  line: number
  reason: string
}

export interface DrivingCheckResult {
  drivers: DriverReport[]
  skipped: SkippedLine[]
  source: string
}
