import { REPLAY_LIMITS } from './replay';

/** The longest lists that a fight's detail may hold. */
export const COMBAT_DETAIL_LIMITS = {
  actors: 32,
  targets: 16,
  skillsPerActor: 128,
  skillActionsPerActor: 2048,
  timelineBuckets: 7200,
  buffsPerEntity: 512,
  hpSamples: 720,
  deathsPerActor: 32,
  ...REPLAY_LIMITS,
} as const;
