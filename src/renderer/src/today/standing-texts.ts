import {
  type AllowanceBoard,
  type AllowanceStanding,
  type BoardCard,
  type BoardEntry,
  bySoonestReset,
  type StandingStatus,
} from '@/lib/aion2-allowances/board';
import { getLocale } from '@/lib/locale';
import { type Aion2Allowance, aion2AllowanceName } from '@/shared/aion2-allowances/catalog';
import type { CharacterObservation } from '@/shared/channels/account';
import { meterClass } from '../aion2/meter/meter-classes';
import { compactMeterNumber } from '../aion2/meter/meter-numbers';
import { localeNumber } from '../ui/locale';
import { timeAgo, timeUntil } from '../ui/time';
import { serverName } from './allowance-board';

const ESTIMATED = ' · estimated';

export function joined(...parts: (string | null | undefined)[]): string {
  return parts.filter(Boolean).join(' · ');
}

export function allowanceName(allowance: Aion2Allowance): string {
  return aion2AllowanceName(allowance, getLocale());
}

/** Who has the allowance: a character, or all of a server. */
export function entryHolder({ character, serverId }: BoardEntry): string {
  return character?.profile.name ?? serverName(serverId);
}

export function standingsBySoonestReset(
  standings: readonly AllowanceStanding[],
): AllowanceStanding[] {
  return standings.toSorted(bySoonestReset);
}

interface StandingGroupTexts {
  status: StandingStatus;
  label: string;
  standings: AllowanceStanding[];
}

const STATUS_GROUPS: readonly Omit<StandingGroupTexts, 'standings'>[] = [
  { status: 'wasting', label: 'Going to waste' },
  { status: 'open', label: 'Before reset' },
  { status: 'available', label: 'Available' },
  { status: 'done', label: 'Done' },
];

export function standingGroups(standings: readonly AllowanceStanding[]): StandingGroupTexts[] {
  const ordered = standingsBySoonestReset(standings);
  return STATUS_GROUPS.map((group) => ({
    ...group,
    standings: ordered.filter(({ status }) => status === group.status),
  })).filter((group) => group.standings.length > 0);
}

interface AmountTexts {
  count: string;
  limit: string | null;
  bonus: number;
}

export function standingAmount({ allowance, value, limit, bonus }: AllowanceStanding): AmountTexts {
  switch (allowance.kind) {
    case 'time':
      return { count: value > 0 ? timeUntil(value, 0) : '0m', limit: null, bonus: 0 };
    case 'ticket':
      return { count: `${value}`, limit: `${limit}`, bonus };
    case 'earned': {
      // Beside "k", a small "m" could be taken for minutes.
      const amount = (earned: number) => compactMeterNumber(earned).replace(/m$/, 'M');
      return { count: amount(value), limit: amount(limit), bonus: 0 };
    }
  }
}

export function standingNote(standing: AllowanceStanding, now: number): string | null {
  const { status, resetsAt, projected } = standing;
  const until = resetsAt === undefined ? null : timeUntil(resetsAt, now);
  const notes: Record<StandingStatus, string | null> = {
    wasting: `At cap · ${until ? `refills in ${until}` : 'next refill lost'}`,
    open: until && `Resets in ${until}`,
    done: 'Done',
    available: null,
  };
  const note = notes[status];
  if (!projected) return note;
  return note ? note + ESTIMATED : 'Estimated';
}

/** The facts under an allowance's name: they leave out what isn't worth a second fact. */
export function standingFacts(standing: AllowanceStanding, now: number, holder?: string): string[] {
  const line = joined(holder, standingNote(standing, now));
  const facts = line.endsWith(ESTIMATED) ? line.slice(0, -ESTIMATED.length) : line;
  return facts ? facts.split(' · ') : [];
}

export function lastPlayedAt({ character, standings }: BoardCard): number | null {
  const seen = standings.map(({ readAt }) => readAt);
  return Math.max(0, character.profile.lastOnlineAt ?? 0, ...seen) || null;
}

export function playedLabel(card: BoardCard, now: number): string | null {
  const playedAt = lastPlayedAt(card);
  if (playedAt === null) return null;
  const ago = timeAgo(playedAt, now);
  return `Played ${ago === 'Just now' ? 'just now' : ago}`;
}

export function characterLevels({ character }: BoardCard): string {
  const { level, itemLevel } = character.profile;
  return joined(
    level === undefined ? null : `Lv ${level}`,
    itemLevel === undefined ? null : `iLvl ${localeNumber(itemLevel)}`,
  );
}

export function characterSummary(card: BoardCard): string {
  return joined(meterClass(card.character.profile.classId)?.label, characterLevels(card));
}

interface ShownCard {
  card: BoardCard;
  /** The character was seen entering the world; otherwise it is only the one played last. */
  current: boolean;
}

/** The card to show where there is room for one. */
export function currentCard(
  board: Pick<AllowanceBoard, 'characters'>,
  observation: Pick<CharacterObservation, 'source' | 'identity'> | null,
): ShownCard | null {
  if (observation?.source === 'entry') {
    const { name, serverId } = observation.identity;
    const card = board.characters.find(({ character: { profile } }) => {
      return profile.name === name && (serverId === null || profile.serverId === serverId);
    });
    if (card) return { card, current: true };
  }
  const [card] = board.characters.toSorted(
    (one, other) =>
      Number(other.read) - Number(one.read) ||
      (lastPlayedAt(other) ?? 0) - (lastPlayedAt(one) ?? 0),
  );
  return card ? { card, current: false } : null;
}
