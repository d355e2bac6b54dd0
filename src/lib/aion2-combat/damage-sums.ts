import type { ActorDetail } from '@/shared/fights/aion2-combat-detail';

type Timeline = readonly number[];
type Actors = readonly Pick<ActorDetail, 'timeline'>[];

const sums = new WeakMap<Timeline, Float64Array>();
const parties = new WeakMap<Actors, number[]>();

/** The damage up to each second. Added up once, it answers for any part of a long fight at once. */
function runningSums(timeline: Timeline) {
  let running = sums.get(timeline);
  if (!running) {
    running = new Float64Array(timeline.length + 1);
    for (let i = 0; i < timeline.length; i++) running[i + 1] = running[i]! + timeline[i]!;
    sums.set(timeline, running);
  }
  return running;
}

/** The damage from one second up to another, which doesn't count itself. */
export function damageBetween(timeline: Timeline, start: number, end: number) {
  const running = runningSums(timeline);
  const from = Math.min(Math.max(start, 0), timeline.length);
  const until = Math.min(Math.max(end, from), timeline.length);
  return running[until]! - running[from]!;
}

export function longestTimeline(actors: Actors) {
  return actors.reduce((longest, { timeline }) => Math.max(longest, timeline.length), 0);
}

/** What all players together did in each second. */
export function partyTimeline(actors: Actors): Timeline {
  let party = parties.get(actors);
  if (!party) {
    party = Array<number>(longestTimeline(actors)).fill(0);
    for (const { timeline } of actors) {
      for (let i = 0; i < timeline.length; i++) party[i]! += timeline[i]!;
    }
    parties.set(actors, party);
  }
  return party;
}
