export const WOW_FOREVER_LAUNCH_REVISION = 'launch-2026-11-04';
/** The revision of the talents that the game has now. */
export const WOW_FOREVER_REVISION = WOW_FOREVER_LAUNCH_REVISION;

export const wowTalentClasses = [
  'warrior',
  'paladin',
  'hunter',
  'rogue',
  'priest',
  'shaman',
  'mage',
  'warlock',
  'druid',
] as const;

export type WowTalentClass = (typeof wowTalentClasses)[number];

export interface TalentGameRules {
  currentRevision: string;
  /** The backend's character fields that hold the class and the level. */
  characterFields: { class: string; level: string };
  /** Revisions by the number that shared talents carry. */
  shareRevisions: Readonly<Record<string, string>>;
}

const WOW_FOREVER: TalentGameRules = {
  currentRevision: WOW_FOREVER_REVISION,
  characterFields: { class: 'class.class', level: 'stats.level' },
  shareRevisions: {
    1: 'demo-2026-09-13',
    2: 'beta-2026-11-02',
    3: WOW_FOREVER_LAUNCH_REVISION,
  },
};

export function talentGameRules(game: string): TalentGameRules | null {
  return game === 'wow-forever' ? WOW_FOREVER : null;
}
