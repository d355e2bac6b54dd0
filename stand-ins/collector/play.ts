import { FIGHT_SCENES, type FightName } from './fight-scenes';

export type Trouble =
  /** Never says that it is ready. */
  | 'no-boot'
  /** Says something else first. */
  | 'wrong-boot'
  /** Falls silent in the middle of a fight. */
  | 'stall'
  /** Ends in the middle of a fight. */
  | 'crash'
  /** Sends nonsense between its records. */
  | 'broken-records'
  /** Answers no request: neither for a sample, nor for frames. */
  | 'no-answers'
  /** Goes on fighting after it was told to stop. */
  | 'ignore-stop';

/**
 * What the stand-in for the collector plays. Another play than the usual one comes as JSON in the
 * environment variable BV_COLLECTOR_PLAY, with any of these fields:
 *
 *   BV_COLLECTOR_PLAY='{"fights":["dummy"],"loop":false,"trouble":"crash"}' npm start
 */
export interface Play {
  /** "boss", "dummy", "pvp" and "field-boss", in the order in which they are fought. */
  fights: FightName[];
  /** Begins again after the last fight. */
  loop: boolean;
  /** Milliseconds before the first fight and between fights. */
  pauseMs: number;
  /** Plays as fast as its records are taken, not as fast as the game. */
  fast: boolean;
  /** How long each fight lasts, in milliseconds; as its scene says when absent. */
  durationMs?: number;
  /** How much of each fight is over when it comes to be seen, in milliseconds. */
  underwayMs: number;
  trouble?: Trouble;
  /** How much of a fight goes well first, in milliseconds. */
  troubleAfterMs: number;
}

const USUAL: Play = {
  fights: ['boss', 'dummy', 'field-boss', 'pvp'],
  loop: true,
  pauseMs: 4000,
  fast: false,
  underwayMs: 0,
  troubleAfterMs: 1000,
};

export function readPlay(): Play {
  const json = process.env.BV_COLLECTOR_PLAY;
  const play: Play = { ...USUAL, ...(json && JSON.parse(json)) };
  const unknown = play.fights.find((name) => !Object.hasOwn(FIGHT_SCENES, name));
  if (unknown) throw new Error(`BV_COLLECTOR_PLAY: there is no fight "${unknown}".`);
  return play;
}
