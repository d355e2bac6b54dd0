import { getLocale } from '@/lib/locale';
import { belowTarget } from '../player/attendance';
import type { PlayerDashboard } from '../player/use-player-dashboard';
import { cn } from '../ui/cn';
import { Section } from '../ui/section';

interface FactProps {
  label: string;
  value: string;
  hint?: string;
  /** The class of the value's text colour. */
  color?: 'text-destructive';
}

/** One figure; it belongs into a description list. */
export function Fact({ label, value, hint, color }: FactProps) {
  return (
    <div className="flex min-w-0 flex-1 flex-col px-4 py-3">
      <dt className="truncate text-faint text-xs">{label}</dt>
      <dd className={cn('truncate font-bold text-xl tabular-nums', color)}>{value}</dd>
      {hint && <dd className="truncate text-faint text-xs">{hint}</dd>}
    </div>
  );
}

export function DashboardFacts({ dashboard }: { dashboard: PlayerDashboard }) {
  const { attendance, metricBalance, leave } = dashboard;
  if (!attendance && !metricBalance && leave.active === 0) return null;
  return (
    <Section title="Your progress">
      <dl className="flex divide-x divide-border">
        {attendance && <AttendanceFact {...attendance} />}
        {metricBalance && (
          <Fact
            label={metricBalance.displayName}
            value={metricBalance.currentValue.toLocaleString(getLocale(), {
              maximumFractionDigits: metricBalance.decimalPlaces ?? 0,
            })}
            hint="Reward balance"
          />
        )}
        {leave.active > 0 && <Fact label="Leave" value="Active" hint="Approved leave in effect" />}
      </dl>
    </Section>
  );
}

function AttendanceFact({
  attendancePercentage: reached,
  attendanceTargetPercentage: target,
  attendedCount,
  totalActivities: total,
}: NonNullable<PlayerDashboard['attendance']>) {
  const below = belowTarget({ percentage: reached, total, attendanceTargetPercentage: target });
  return (
    <Fact
      label="Attendance"
      value={total > 0 ? `${reached}%` : '—'}
      hint={`${attendedCount} of ${total} · target ${target}%`}
      color={below ? 'text-destructive' : undefined}
    />
  );
}
