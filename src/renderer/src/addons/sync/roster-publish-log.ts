import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import { json, maybe, number, record, text } from '@/shared/readers';
import {
  inGameCharacterName,
  inGameGuildName,
  savedRosterMembers,
} from '../../player/addon/use-saved-game-snapshot';
import { readStored, storedText, storeText } from '../../ui/hooks/stored-value';

const SETTING_KEY = 'bvVantor.autoPublishRoster';
const LOG_KEY = 'bvVantor.rosterPublishLog';

/** The last roster that was to be published, and when one last was. */
const publishLog = json(maybe(record({ signature: text, at: maybe(number) })));

export const lastPublish = () => readStored(LOG_KEY, publishLog);

/** When a guild's roster was last published; null when the log tells of another guild. */
export function publishedAt(guildName: string | null, log = lastPublish()): number | null {
  return log?.signature.startsWith(`${guildName};`) ? log.at : null;
}

export function recordPublish(signature: string, at: number | null): void {
  storeText(LOG_KEY, JSON.stringify({ signature, at }));
}

export function autoPublishSetting(): boolean {
  return storedText(SETTING_KEY) !== '0';
}

export function saveAutoPublishSetting(on: boolean): void {
  storeText(SETTING_KEY, on ? '1' : '0');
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
