import { Crown } from 'lucide-react';
import { ROLE_COLORS as PAGE_ROLE_COLORS, roleColor, roleLabel } from '../../activities/party-card';
import type { ActivityParty, ActivityPartyMember } from '../../backend/functions/activities';
import { usableImageUrl } from '../../player/dashboard-utils';
import { CharacterAvatar } from '../../ui/character-avatar';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { Picture } from '../../ui/picture';
import { StatusBadge } from '../../ui/status-badge';

/** Over the game, supports have a brighter violet than on the pages. */
const ROLE_COLORS: Readonly<Record<string, string>> = { ...PAGE_ROLE_COLORS, support: '#A855F7' };

export function OverlayPartyMembers({ party }: { party: ActivityParty }) {
  if (party.members.length === 0) {
    return <p className="px-2.5 py-2 text-muted text-xs">No members assigned yet.</p>;
  }
  return (
    <ul>
      {party.members.map((member) => (
        <MemberRow key={member.characterId} member={member} />
      ))}
    </ul>
  );
}

export function MemberRow({ member }: { member: ActivityPartyMember }) {
  const { characterName, isActiveCharacter, isLeader, selectedClass } = member;
  const color = roleColor(member, ROLE_COLORS);
  return (
    <Tip content={[selectedClass?.name, roleLabel(member)].filter(Boolean).join(' · ')}>
      <li
        className="flex h-7 items-center gap-2 px-2.5"
        style={
          color ? { backgroundColor: `color-mix(in srgb, ${color} 10%, transparent)` } : undefined
        }
      >
        <Picture
          src={usableImageUrl(member.avatarUrl)}
          className="size-5 shrink-0 rounded-full object-cover"
          otherwise={<CharacterAvatar name={characterName} className="size-5 text-[9px]" />}
        />
        <span
          className={cn(
            'truncate text-sm',
            isActiveCharacter ? 'font-bold text-accent-foreground' : 'font-medium',
          )}
        >
          {characterName}
        </span>
        {isLeader && (
          <Crown role="img" aria-label="Party leader" className="size-3 shrink-0 text-warning" />
        )}
        {isActiveCharacter && <StatusBadge tone="primary">You</StatusBadge>}
        <span className="ml-auto flex max-w-20 shrink-0 items-center text-muted text-xs">
          <Picture
            src={usableImageUrl(selectedClass?.icon)}
            aria-label={selectedClass?.name}
            className="size-4"
            otherwise={<span className="truncate">{selectedClass?.name}</span>}
          />
        </span>
      </li>
    </Tip>
  );
}
