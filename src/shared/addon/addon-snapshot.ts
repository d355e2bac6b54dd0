/** What the addon last saved, as the game wrote it. */
export interface AddonSavedSnapshot {
  found: boolean;
  account: string | null;
  filePath: string | null;
  /** When the game wrote the file, in epoch milliseconds. */
  updatedAt: number | null;
  /** Null when the file holds no table that can be read. Nothing inside is checked. */
  db: Record<string, unknown> | null;
  /** Also codes that the addon has dropped since. Absent when there are none. */
  raidLootProposals?: string[];
}
