import type { MemberDirectoryEntry } from '../../backend/functions/members';
import { StatusBadge } from '../../ui/status-badge';
import { MEMBER_STATUS } from './roster-entries';

/** Says only what is out of the ordinary: another main character, or a status besides active. */
export function MemberBadges({ entry }: { entry: MemberDirectoryEntry }) {
  const { label, tone } = MEMBER_STATUS[entry.status];
  return (
    <>
      {!entry.isMain && <StatusBadge>Alt</StatusBadge>}
      {entry.status !== 'active' && <StatusBadge tone={tone}>{label}</StatusBadge>}
    </>
  );
}
