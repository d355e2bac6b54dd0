export interface AttendanceFigures {
  /** Null without any activity that counts. */
  percentage: number | null;
  attended: number;
  total: number;
  attendanceTargetPercentage: number;
}

/** Few activities say nothing yet about how reliable somebody is. */
const COUNTED_ACTIVITIES = 3;

export function belowTarget({
  percentage,
  total,
  attendanceTargetPercentage,
}: Omit<AttendanceFigures, 'attended'>): boolean {
  return (
    percentage !== null && total >= COUNTED_ACTIVITIES && percentage < attendanceTargetPercentage
  );
}
