import { UserRoundQuestionMark } from 'lucide-react';
import { cn } from '../../ui/cn';
import { meterClass } from './meter-classes';

interface ClassIconProps {
  classId: string | null | undefined;
  /** With the icon's size. */
  className?: string;
}

/** The picture of a player's class, or a mark for one that nobody knows; a tip can be put on it. */
export function ClassIcon({ classId, className, ...others }: ClassIconProps) {
  const known = meterClass(classId);
  if (known) {
    const look = cn('shrink-0 opacity-80', className);
    return (
      <img {...others} src={known.icon} alt={known.label} draggable={false} className={look} />
    );
  }
  return (
    <UserRoundQuestionMark
      {...others}
      role="img"
      aria-label="Class unknown"
      className={cn('shrink-0 text-faint', className)}
    />
  );
}
