import { CalendarX } from 'lucide-react';
import { Notice } from '../ui/notice';

/** In place of an activity that somebody wants to see and the guild no longer has ahead. */
export function ActivityGone() {
  return (
    <Notice icon={<CalendarX className="size-5" />} title="Nothing to show any more">
      This activity is over, or belongs to another character.
    </Notice>
  );
}
