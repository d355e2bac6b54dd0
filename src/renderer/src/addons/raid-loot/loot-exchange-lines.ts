import { interchangeFingerprint } from '@/lib/raid-reservations/interchange';
import type { LootCopy } from '../../backend/functions/managed-loot';

/**
 * The app and the game exchange lines of text about a roll. The context line tells the addon which
 * copy of an item is to be rolled for, in which state of the raid; the proposal line comes back
 * with the result, and holds for exactly that state.
 */
const CONTEXT_TAG = 'BVLC1';
const PROPOSAL_TAG = 'BVLP1';

/** Of a whole proposal line, in UTF-8. */
export const PROPOSAL_MAX_BYTES = 512;

const LONGEST_NAME = 120;
const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;
const UNSOUND_NAME = /[;|<>{}\\`\p{Cc}\p{Cf}]/u;

/** What identifies one state of a copy. */
type RolledCopy = Pick<
  LootCopy,
  | 'copyId'
  | 'revision'
  | 'version'
  | 'itemId'
  | 'rollPhase'
  | 'attempt'
  | 'requiresStagedEligibility'
>;

/** What came of a roll, as the addon proposes it. */
export type RollProposal =
  { kind: 'winner'; name: string; sourceId: string } | { kind: 'no_winner'; sourceId: string };

/** The roll context: the part that both lines have in common. */
export function managedLootAttempt(raidToken: string, epoch: number, copy: RolledCopy): string {
  const { copyId, revision, version, itemId, rollPhase, attempt } = copy;
  return [
    raidToken,
    copyId,
    revision,
    epoch,
    version,
    itemId,
    rollPhase,
    attempt,
    ...(copy.requiresStagedEligibility ? ['restricted'] : []),
  ].join(';');
}

/** A UUID that is the same whenever the fingerprint is. */
function sourceIdOf(fingerprint: string) {
  const variant = (8 + (Number.parseInt(fingerprint.charAt(16), 16) & 3)).toString(16);
  return [
    fingerprint.slice(0, 8),
    fingerprint.slice(8, 12),
    `4${fingerprint.slice(13, 16)}`,
    `${variant}${fingerprint.slice(17, 20)}`,
    fingerprint.slice(20, 32),
  ].join('-');
}

/** The line that hands a roll to the addon. */
export async function managedLootContext(
  raidToken: string,
  epoch: number,
  copy: RolledCopy,
): Promise<string> {
  const context = managedLootAttempt(raidToken, epoch, copy);
  const sourceId = sourceIdOf(await interchangeFingerprint([CONTEXT_TAG, context]));
  return [CONTEXT_TAG, sourceId, context].join(';');
}

/** Whether a line that lies ready for the game is about this state of a copy. */
export function isStagedLine(line: string, context: string): boolean {
  return line.split(';').slice(2).join(';') === context;
}

/** The result in a text for exactly this context, or null for any other text. */
export function rollProposal(text: string, context: string): RollProposal | null {
  if (new TextEncoder().encode(text).length > PROPOSAL_MAX_BYTES) return null;
  const line = text.trim();
  const [tag, sourceId = ''] = line.split(';', 2);
  const start = `${PROPOSAL_TAG};${sourceId};${context};`;
  if (tag !== PROPOSAL_TAG || !UUID.test(sourceId) || !line.startsWith(start)) return null;
  const result = line.slice(start.length);
  if (result === 'no_winner') return { kind: 'no_winner', sourceId };
  if (!result.startsWith('winner;')) return null;
  const name = result.slice('winner;'.length);
  const sound = name !== '' && name.length <= LONGEST_NAME && name === name.trim();
  return sound && !UNSOUND_NAME.test(name) ? { kind: 'winner', name, sourceId } : null;
}
