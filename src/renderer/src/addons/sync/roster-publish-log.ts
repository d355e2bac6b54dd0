import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import {
  inGameCharacterName,
  inGameGuildName,
  savedRosterMembers,
} from '../../player/addon/use-saved-game-snapshot';

const SETTING_KEY = 'bvVantor.autoPublishRoster';
const LOG_KEY = 'bvVantor.rosterPublishLog';

/** The last roster that was to be published, and when one last was. */
interface RosterPublishLog {
  signature: string;
  at: number | null;
}

export function lastPublish(): RosterPublishLog | null {
  try {
    const log = JSON.parse(localStorage.getItem(LOG_KEY) ?? 'null');
    if (typeof log?.signature !== 'string') return null;
    return { signature: log.signature, at: typeof log.at === 'number' ? log.at : null };
  } catch {
    return null;
  }
}

function store(key: string, text: string) {
  try {
    localStorage.setItem(key, text);
  } catch {
    // Then it is forgotten with the page.
  }
}

export function recordPublish(signature: string, at: number | null): void {
  store(LOG_KEY, JSON.stringify({ signature, at }));
}

export function autoPublishSetting(): boolean {
  try {
    return localStorage.getItem(SETTING_KEY) !== '0';
  } catch {
    return true;
  }
}

export function saveAutoPublishSetting(on: boolean): void {
  store(SETTING_KEY, on ? '1' : '0');
}

/** Another text for every other roster; null when none was saved. */
export function publishSignature(snapshot: AddonSavedSnapshot | null): string | null {
  const guildName = inGameGuildName(snapshot);
  const characterName = inGameCharacterName(snapshot);
  const members = savedRosterMembers(snapshot?.db);
  if (!guildName || !characterName || members.length === 0) return null;
  const lines = members.map(({ name, level, classFile, rankIndex, online }) =>
    [name, level, classFile, rankIndex, online ? 1 : 0].join('|'),
  );
  return [guildName, characterName, ...lines].join(';');
}
