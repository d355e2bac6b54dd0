/*
 * Defines the columns of the player table and turns a participant into the figure, name and
 * position it gets there. sortedPlayers orders rows by the same playerFigure and playerName that
 * the table's cells are filled from, so the order agrees with what is on screen, hidden names
 * included. A figure can be null, and such rows go last in either direction.
 */
import type { PvpParticipant } from '@/shared/readings/aion2-pvp';
import type { MeterPreferences } from '../../hud/use-meter-preferences';
import type { SortState } from '../fight/skills/sort-header';
import { meterClass } from '../meter/meter-classes';

/** What was last seen of a player's health says little after this time. */
export const HEALTH_FRESH_MS = 10_000;

export const PLAYER_COLUMNS = [
  {
    id: 'sent',
    label: 'Dealt',
    title:
      'Party rows: dealt to players outside your party. Other rows: dealt to your party. Can include healing or shields.',
  },
  {
    id: 'incoming',
    label: 'Taken',
    title:
      'Party rows: taken from players outside your party. Other rows: taken from your party. Can include healing or shields.',
  },
  {
    id: 'restoration',
    label: 'Healing',
    title: 'Healing and shields each party member gave, overheal included',
  },
  {
    id: 'incomingToYou',
    label: 'To you',
    title: 'How much of what another player dealt you took',
  },
  {
    id: 'health',
    label: 'HP',
    title: "Remaining HP when last seen. The maximum isn't known.",
  },
] as const;

/**
 * Taken from the list above, so a new column is a valid id at once. Without a case of its own in
 * playerFigure, it has to be a field of the participant.
 */
export type PlayerColumn = (typeof PLAYER_COLUMNS)[number]['id'];

export type PlayerDisplay = Partial<Pick<MeterPreferences, 'showClassIcons' | 'hideOtherNames'>>;

/** Null for a figure that doesn't count for the player. */
export function playerFigure(player: PvpParticipant, column: PlayerColumn): number | null {
  const other = player.relation === 'other';
  switch (column) {
    case 'restoration':
      return other ? null : player.restoration;
    case 'incomingToYou':
      return other ? player.incomingToYou : null;
    case 'health':
      return player.health?.remaining ?? null;
    // 'sent' and 'incoming' count for everyone and are read straight from the field of that name.
    default:
      return player[column];
  }
}

export function playerName(
  { name, classId, relation }: PvpParticipant,
  { hideOtherNames }: PlayerDisplay,
) {
  // The own name stays readable. Others become their class label, or 'Player' when the class isn't
  // known, so several rows can have the same text.
  if (hideOtherNames && relation !== 'own') return meterClass(classId)?.label ?? 'Player';
  return name ?? 'Unknown player';
}

export function sortedPlayers(
  players: readonly PvpParticipant[],
  { column, descending }: SortState,
  display: PlayerDisplay,
): PvpParticipant[] {
  const direction = descending ? -1 : 1;
  if (column === 'name') {
    return players.toSorted(
      (one, other) =>
        playerName(one, display).localeCompare(playerName(other, display)) * direction,
    );
  }
  const figure = (player: PvpParticipant) => playerFigure(player, column as PlayerColumn);
  return players.toSorted((one, other) => {
    const [first, second] = [figure(one), figure(other)];
    // Breaks ties with the larger amount sent first. It isn't multiplied by `direction`, so equals
    // keep the same order when the sort is turned around.
    const byDealt = other.sent - one.sent;
    if (first === null || second === null) {
      // Whoever lacks the figure comes last, in both directions.
      return Number(first === null) - Number(second === null) || byDealt;
    }
    // Descending with 9 and 5: (9 - 5) * -1 is -4, so 9 goes first. Equal figures give zero, and
    // `||` moves on to byDealt.
    return (first - second) * direction || byDealt;
  });
}
