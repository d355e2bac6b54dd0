import type { BoardCard } from '@/lib/aion2-allowances/board';
import { meterClass } from '../aion2/meter/meter-classes';
import { CharacterAvatar } from '../ui/character-avatar';
import { cn } from '../ui/cn';
import { characterSummary, playedLabel } from './standing-texts';
import { StandingGroups } from './standings';

/** The picture of a character's class, or its initials while the class is unknown. */
export function CharacterMark({ card, className }: { card: BoardCard; className: string }) {
  const { classId, name } = card.character.profile;
  const known = meterClass(classId);
  if (!known) return <CharacterAvatar name={name} className={className} />;
  return (
    <img
      src={known.icon}
      alt=""
      draggable={false}
      className={cn('shrink-0 rounded-md p-0.5', className)}
      style={{ backgroundColor: `color-mix(in srgb, ${known.color} 55%, var(--color-deep))` }}
    />
  );
}

type CardProps = { card: BoardCard; now: number };

export function CharacterHeading({ card, now }: CardProps) {
  const summary = characterSummary(card);
  const played = playedLabel(card, now);
  return (
    <div className="flex items-center gap-3">
      <CharacterMark card={card} className="size-7.5" />
      <div className="min-w-0 flex-1">
        <p className="truncate font-bold text-sm">{card.character.profile.name}</p>
        {summary && <p className="truncate text-muted text-xs">{summary}</p>}
      </div>
      {played && <span className="shrink-0 text-faint text-xs">{played}</span>}
    </div>
  );
}

export function CharacterStandings({ card, now }: CardProps) {
  const { character, read, standings } = card;
  if (!read || standings.length === 0) {
    return (
      <p className="text-muted text-xs">
        {read
          ? 'Nothing tracked for this character.'
          : 'Enter the world on this character once to read it.'}
      </p>
    );
  }
  return (
    <StandingGroups
      label={`${character.profile.name} allowances`}
      standings={standings}
      now={now}
    />
  );
}

export function CharacterCard({ card, now }: CardProps) {
  const { key, profile } = card.character;
  return (
    <article
      aria-label={profile.name}
      data-allowance-character={key}
      className="bv-card flex flex-col gap-3 rounded-2xl p-3.5"
    >
      <CharacterHeading card={card} now={now} />
      <CharacterStandings card={card} now={now} />
    </article>
  );
}
