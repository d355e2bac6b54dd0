import type { SkillAction } from '@/shared/aion2-combat/skill-actions';
import { skillCooldownIdentity } from '@/shared/aion2-combat/skill-cooldowns';

interface Stretch {
  startMs: number;
  endMs: number;
}

/** The casts of one skill, its variants included. */
export interface RotationLane {
  skillCode: number;
  /** Milliseconds from the start of the fight, the earliest first. */
  casts: number[];
  /** From each cast to the next. */
  gaps: Stretch[];
  /** When the skill was ready and stayed unused. */
  unusedReady: Stretch[];
  /** A time at which the skill was ready again was told by a cast alone. */
  provisional: boolean;
  /** Null when it can't be told. */
  unusedReadyMs: number | null;
  castsPerSecond: number;
  cooldownUpdates: SkillAction[];
}

/** By time; a cast comes before the cooldown that it starts. */
function inOrder(one: SkillAction, other: SkillAction) {
  return one.atMs - other.atMs || Number(one.kind !== 'cast') - Number(other.kind !== 'cast');
}

/** Follows one cooldown through the fight and finds the time in which its skill lay idle. */
function readyTime(actions: readonly SkillAction[], fightMs: number) {
  const unused: Stretch[] = [];
  let readyAtMs: number | null = null;
  let toldByCast = false;
  let provisional = false;
  let timed = false;
  let lost = false;

  function use(atMs: number) {
    if (readyAtMs === null) return;
    const startMs = Math.max(0, readyAtMs);
    const endMs = Math.min(atMs, fightMs);
    if (startMs >= endMs) return;
    const last = unused.at(-1);
    if (last?.endMs === startMs) last.endMs = endMs;
    else unused.push({ startMs, endMs });
    provisional ||= toldByCast;
  }

  for (const { atMs, kind, remainingMs } of actions) {
    const early = readyAtMs !== null && atMs < readyAtMs;
    if (kind === 'cast' && remainingMs === null && early) continue;
    use(atMs);
    if (remainingMs === null) {
      readyAtMs = null;
      lost ||= timed;
    } else {
      readyAtMs = atMs + remainingMs;
      toldByCast = kind === 'cast';
      timed = true;
    }
  }
  use(fightMs);
  return { unused, provisional, known: timed && !lost };
}

const IDLE_UNKNOWN = { unused: [], provisional: false, known: false };

export function skillRotation(
  actions: readonly SkillAction[],
  fightMs: number,
  incomplete = false,
  cooldownOnly = false,
): RotationLane[] {
  if (!Number.isFinite(fightMs) || fightMs <= 0) return [];
  const lanes = new Map<number, { group: number; charged: boolean | null; casts: SkillAction[] }>();
  const groups = new Map<number, SkillAction[]>();
  const during = actions.filter(({ atMs }) => Number.isFinite(atMs) && atMs <= fightMs);
  for (const action of during.sort(inOrder)) {
    const { skillCode, groupCode, charged } = skillCooldownIdentity(action.skillCode);
    const group = groups.get(groupCode);
    if (group) group.push(action);
    else groups.set(groupCode, [action]);
    let lane = lanes.get(skillCode);
    if (!lane) {
      lane = { group: groupCode, charged, casts: [] };
      lanes.set(skillCode, lane);
    }
    if (action.kind === 'cast' && (!cooldownOnly || action.remainingMs)) lane.casts.push(action);
  }

  return [...lanes]
    .map(([skillCode, lane]): RotationLane => {
      const group = groups.get(lane.group)!;
      const casts = lane.casts.map(({ atMs }) => atMs);
      const followed = lane.charged === false && !incomplete;
      const { unused, provisional, known } = followed ? readyTime(group, fightMs) : IDLE_UNKNOWN;
      const idleMs = unused.reduce((sum, { startMs, endMs }) => sum + endMs - startMs, 0);
      return {
        skillCode,
        casts,
        gaps: casts.slice(1).map((endMs, i) => ({ startMs: casts[i]!, endMs })),
        unusedReady: unused,
        provisional,
        unusedReadyMs: known ? idleMs : null,
        castsPerSecond: (casts.filter((atMs) => atMs >= 0).length * 1000) / fightMs,
        cooldownUpdates: group.filter(({ kind }) => kind === 'cooldown'),
      };
    })
    .sort((one, other) => {
      return other.casts.length - one.casts.length || one.skillCode - other.skillCode;
    });
}
