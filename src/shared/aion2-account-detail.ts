import type { CombatDetail } from './aion2-combat-detail';

const MAX_JSON = 524_288;
const MAX_STORED = 921_600;
const NUMBER = /\d+(?:\.\d+)?(?:e[+-]?\d+)?/gi;

/** How large a fight's detail is as text and in the account's database, which pads every number. */
export function fightDetailSize(detail: CombatDetail): {
  json: number;
  stored: number;
  fits: boolean;
} {
  const text = JSON.stringify(detail);
  const json = text.length;
  const stored = json + 8 * (text.match(NUMBER)?.length ?? 0);
  return { json, stored, fits: json <= MAX_JSON && stored <= MAX_STORED };
}

function withoutReplay({ replay: _, ...detail }: CombatDetail): CombatDetail {
  return {
    ...detail,
    truncated: detail.truncated.filter((kind) => kind !== 'replay'),
    actors: detail.actors.map((actor) =>
      actor.deaths?.some((death) => death.lastHit)
        ? { ...actor, deaths: actor.deaths.map(({ lastHit: _, ...death }) => death) }
        : actor,
    ),
  };
}

function withSkillActions(detail: CombatDetail, most: number): CombatDetail {
  const truncated = detail.truncated.filter((kind) => kind !== 'skillActions');
  return {
    ...detail,
    truncated: [...truncated, 'skillActions'],
    actors: detail.actors.map((actor) =>
      actor.skillActions && actor.skillActions.length > most
        ? {
            ...actor,
            skillActions: actor.skillActions.slice(0, most),
            skillTimingIncomplete: true,
          }
        : actor,
    ),
  };
}

/** A fight's detail as an account keeps it: without its replay, and with as many casts as fit. */
export function accountFightDetail(recorded: CombatDetail): CombatDetail {
  const detail = withoutReplay(recorded);
  if (fightDetailSize(detail).fits) return detail;
  let least = 0;
  let most = Math.max(0, ...detail.actors.map((actor) => actor.skillActions?.length ?? 0));
  while (least < most) {
    const middle = Math.ceil((least + most) / 2);
    if (fightDetailSize(withSkillActions(detail, middle)).fits) least = middle;
    else most = middle - 1;
  }
  return withSkillActions(detail, least);
}
