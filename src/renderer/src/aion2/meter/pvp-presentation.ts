import { localFormat } from '../../ui/time';
import { combatTime } from './frames/combat-time';

/** What each total of a PvP session counts. */
export const SESSION_TOTAL_NOTES = {
  sent: 'What you dealt to players outside your party. Can include healing or shields.',
  incoming: 'What you took from players outside your party. Can include healing or shields.',
  restoration: 'Your healing and shields on yourself and your party, overheal included.',
  deaths: "Times your HP was seen reaching zero. Kills and assists aren't captured.",
} as const;

export const ABYSS_ARTIFACT_NAMES: Readonly<Record<number, string>> = {
  1001: 'Lower · Reshanta’s Root',
  1002: 'Lower · Sulfur Tree Island',
  1003: 'Lower · Archipelago of Siel’s Wings',
  2001: 'Middle · Reshanta’s Root',
  2002: 'Middle · Sulfur Tree Island',
  2003: 'Middle · Archipelago of Siel’s Wings',
};

const CLOCK = localFormat(undefined, { hour: 'numeric', minute: '2-digit' });

/** The time of day. */
export function clockTime(at: number) {
  return CLOCK.format(at);
}

export function sessionDuration(startedAt: number, endedAt: number) {
  return combatTime(endedAt - startedAt);
}

export function observationAge(at: number | null | undefined, now: number) {
  if (at == null) return 'Not observed';
  const seconds = Math.max(Math.floor((now - at) / 1000), 0);
  return seconds < 60 ? `${seconds}s ago` : `${Math.floor(seconds / 60)}m ago`;
}
