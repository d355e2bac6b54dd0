import { savedEntries } from '@/shared/addon/saved-list';
import { DAY_MS } from '@/shared/clock';
import { list, named, number, only, type Read, record, text } from '@/shared/readers';

const RETENTION_MS = 3 * DAY_MS;
const MAX_BYTES = 512;
const MAX_SAVED = 32;
const MAX_PER_FILE = 128;
const MAX_RETAINED = 512;
const UNPRINTABLE = /[\p{Cc}\p{Cf}]/u;

export function isLootProposal(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    value.startsWith('BVLP1;') &&
    value.length <= MAX_BYTES &&
    Buffer.byteLength(value) <= MAX_BYTES &&
    !UNPRINTABLE.test(value)
  );
}

/** Whether something saved then still counts. */
export function isRecent(savedAt: number): boolean {
  return savedAt >= Date.now() - RETENTION_MS;
}

const code = only(isLootProposal);

/** The result of a managed loot roll, kept for as long as someone may still want to award it. */
const lootProposal = record({ filePath: text, code, savedAt: number });
export type LootProposal = Read<typeof lootProposal>;
export const lootProposals = list(lootProposal);

/** The codes that the addon holds right now. */
export const savedLootProposals = named('saved loot proposals', savedEntries(code, -MAX_SAVED));

/** The proposals to keep, oldest first: of the newest, some from each file and each code once. */
export function recentLootProposals(proposals: LootProposal[]): LootProposal[] {
  const retained: LootProposal[] = [];
  const codes = new Map<string, Set<string>>();
  for (const proposal of proposals.toSorted((a, b) => a.savedAt - b.savedAt).reverse()) {
    if (!isRecent(proposal.savedAt) || retained.length === MAX_RETAINED) break;
    const ofFile = codes.get(proposal.filePath) ?? new Set();
    if (ofFile.size === MAX_PER_FILE || ofFile.has(proposal.code)) continue;
    codes.set(proposal.filePath, ofFile.add(proposal.code));
    retained.push(proposal);
  }
  return retained.reverse();
}

/** The proposals together with the new ones of a file, or null when it has no new one. */
export function withSavedProposals(
  proposals: LootProposal[],
  filePath: string,
  savedAt: number,
  codes: string[],
): LootProposal[] | null {
  if (!isRecent(savedAt)) return null;
  const known = new Set(
    proposals.filter((proposal) => proposal.filePath === filePath).map(({ code }) => code),
  );
  const added = [...new Set(codes)].filter((code) => !known.has(code));
  if (added.length === 0) return null;
  const at = Math.min(savedAt, Date.now());
  return recentLootProposals([
    ...proposals,
    ...added.map((code) => ({ filePath, code, savedAt: at })),
  ]);
}
