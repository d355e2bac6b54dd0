import type { ActorDetail, CombatDetail } from './aion2-combat-detail';

const MAX_JSON = 524_288;
const MAX_STORED = 921_600;
const STORED_PER_NUMBER = 8;

interface Size {
  json: number;
  stored: number;
}

const isDigit = (code: number) => code >= 48 && code <= 57;

/** How many numbers a text holds, those inside of quotes too. */
function countNumbers(text: string) {
  let count = 0;
  for (let at = 0; at < text.length; at++) {
    if (!isDigit(text.charCodeAt(at))) continue;
    count++;
    while (isDigit(text.charCodeAt(at + 1))) at++;
    if (text[at + 1] === '.' && isDigit(text.charCodeAt(at + 2))) {
      at += 2;
      while (isDigit(text.charCodeAt(at + 1))) at++;
    }
    if (text[at + 1] !== 'e' && text[at + 1] !== 'E') continue;
    const sign = text[at + 2] === '+' || text[at + 2] === '-' ? 1 : 0;
    if (!isDigit(text.charCodeAt(at + 2 + sign))) continue;
    at += 2 + sign;
    while (isDigit(text.charCodeAt(at + 1))) at++;
  }
  return count;
}

function sizeOf(value: unknown): Size {
  const text = JSON.stringify(value);
  return { json: text.length, stored: text.length + STORED_PER_NUMBER * countNumbers(text) };
}

const fits = ({ json, stored }: Size) => json <= MAX_JSON && stored <= MAX_STORED;

/** How large a fight's detail is as text and in the account's database, which pads every number. */
export function fightDetailSize(detail: CombatDetail): Size & { fits: boolean } {
  const size = sizeOf(detail);
  return { ...size, fits: fits(size) };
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

/** What the mark of a player who lost casts adds to the text. */
function markLength({ skillTimingIncomplete }: ActorDetail) {
  const withMark = (mark: boolean | undefined) =>
    JSON.stringify({ key: '', skillTimingIncomplete: mark }).length;
  return withMark(true) - withMark(skillTimingIncomplete);
}

/**
 * The most casts of each player with which a detail fits. Each cast is measured once, in place of
 * the whole detail for every number that might do.
 */
function mostSkillActions(detail: CombatDetail): number {
  const size = sizeOf(withSkillActions(detail, 0));
  for (let count = 1; ; count++) {
    const players = detail.actors.filter(({ skillActions = [] }) => skillActions.length >= count);
    if (players.length === 0) return count - 1;
    for (const player of players) {
      const { json, stored } = sizeOf(player.skillActions?.[count - 1]);
      const comma = count > 1 ? 1 : 0;
      const mark = player.skillActions?.length === count ? markLength(player) : 0;
      size.json += json + comma - mark;
      size.stored += stored + comma - mark;
    }
    if (!fits(size)) return count - 1;
  }
}

/** A fight's detail as an account keeps it: without its replay, and with as many casts as fit. */
export function accountFightDetail(recorded: CombatDetail): CombatDetail {
  const detail = withoutReplay(recorded);
  return fits(sizeOf(detail)) ? detail : withSkillActions(detail, mostSkillActions(detail));
}
