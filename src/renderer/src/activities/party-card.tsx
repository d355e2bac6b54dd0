import { Crown } from 'lucide-react';
import { capitalized } from '@/lib/words';
import type { ActivityParty, ActivityPartyMember } from '../backend/functions/activities';
import { usableImageUrl } from '../player/dashboard-utils';
import { CharacterAvatar } from '../ui/character-avatar';
import { cn } from '../ui/cn';
import { counted } from '../ui/counted';
import { StatusBadge } from '../ui/status-badge';
import { ActivityPicture } from './activity-picture';

export const ROLE_COLORS: Readonly<Record<string, string>> = {
  tank: '#3B82F6',
  healer: '#10B981',
  dps: '#EF4444',
  support: '#8B5CF6',
};

export const PARTY_STATUS: Readonly<Record<string, string>> = {
  ready: 'Party ready',
  incomplete: 'Party still needs assignments',
  forming: 'Party is being formed',
};

export function roleColor(
  { roleColor: own, role }: ActivityPartyMember,
  colors = ROLE_COLORS,
): string | null {
  return own || (role && colors[role]) || null;
}

export function roleLabel({ roleLabel: own, role }: ActivityPartyMember): string | null {
  return own || (role ? capitalized(role) : null);
}

export function PartyMembers({ party }: { party: ActivityParty }) {
  const { members, status } = party;
  return (
    <div>
      {members.length > 0 ? (
        <ul className="divide-y divide-border">
          {members.map((member) => (
            <li key={member.characterId}>
              <PartyMemberRow member={member} />
            </li>
          ))}
        </ul>
      ) : (
        <p className="px-3.5 py-3 text-muted text-xs">No members assigned.</p>
      )}
      <p
        className={cn(
          'border-t px-3.5 py-2 text-xs',
          status === 'ready' ? 'text-success-text' : 'text-faint',
        )}
      >
        {PARTY_STATUS[status] ?? 'Party'} · {counted(members.length, 'member')}
      </p>
    </div>
  );
}

export function PartyMemberRow({ member }: { member: ActivityPartyMember }) {
  const { characterName, isActiveCharacter, selectedClass, selectedBuild } = member;
  const color = roleColor(member);
  const role = roleLabel(member);
  const selection = [selectedClass?.name, selectedBuild?.name].filter(Boolean).join(' · ');
  return (
    <div
      className="flex items-center gap-3 px-3.5 py-2"
      style={
        color ? { backgroundColor: `color-mix(in srgb, ${color} 10%, transparent)` } : undefined
      }
    >
      <span className="size-8 shrink-0 overflow-hidden rounded-full">
        <ActivityPicture
          url={usableImageUrl(member.avatarUrl)}
          glyph={<CharacterAvatar name={characterName} />}
        />
      </span>
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-1.5">
          <span
            className={cn(
              'truncate text-sm',
              isActiveCharacter ? 'font-semibold text-accent-foreground' : 'font-medium',
            )}
          >
            {characterName}
          </span>
          {member.isLeader && (
            <Crown
              role="img"
              aria-label="Party leader"
              className="size-3.5 shrink-0 text-warning"
            />
          )}
          {isActiveCharacter && <StatusBadge tone="primary">You</StatusBadge>}
        </div>
        {selection && <p className="truncate text-muted text-xs">{selection}</p>}
      </div>
      {role && (
        <span
          className="shrink-0 font-medium text-xs"
          // Lighter than the colour itself, so that it can be read on its own tint.
          style={color ? { color: `color-mix(in oklab, ${color} 75%, white)` } : undefined}
        >
          {role}
        </span>
      )}
    </div>
  );
}
