/*
 * Makes finished sample fights whose totals, timelines and boss health all derive from the same
 * hits. Each character's hits are drawn first, the boss's health is then computed from the
 * timelines, and the summary figures from the skills. A fight of one character takes the "own"
 * form and a larger group the "party" form. The table at the end builds a history of such fights
 * for one account, with all of its draws from one shared random source, so their order matters.
 */
import type { ActorDetail, CombatDetail, SkillTotals } from '@/shared/fights/aion2-combat-detail';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { type Character, characters } from './characters';
import { AION_EFFECTS, AION_MONSTERS, AION_SKILLS, type SampleMonster } from './names';
import { createRandom, type Random } from './random';
import { defineTable, type Entry } from './store';
import { DAY, HOUR, MINUTE } from './time';

/** A fight as the app sends it. */
export type UploadedFight = {
  version: 1;
  sourceKey: string;
  adapterVersion: string;
} & ({ scope: 'own'; snapshot: EncounterSnapshot } | { scope: 'party'; snapshot: PartyEncounter });

/** A fight that an account backed up. Its id is the upload id. */
export interface FightBackup extends Entry {
  accountId: string;
  fight: UploadedFight;
  uploadedAt: number;
  favorite: boolean;
  /** Its place on the leaderboard; null while it is private. */
  listing: { state: 'listed' | 'hidden'; difficulty: string | null; listedAt: number } | null;
}

/** What one character did: every hit falls into a second of the fight, so that all sums agree. */
function actorDetail(character: Character, key: string, seconds: number, random: Random) {
  // One slot for each second, filled with zero before the skills below add to it.
  const timeline = Array<number>(seconds).fill(0);
  const skills = AION_SKILLS.filter(({ classId }) => classId === character.classId).map(
    ({ code }): SkillTotals => {
      // At least six hits, as the minimum and maximum of an empty list would be infinite. The
      // upper bound is a quarter of the seconds, 30 for a fight of 120, but not under 8.
      const events = random.int(6, Math.max(8, seconds / 4));
      const strength = random.int(1_500, character.role === 'dps' ? 11_000 : 5_000);
      const hits = Array.from({ length: events }, () => {
        const amount = Math.round(strength * (0.8 + random.next() * 0.9));
        // The same amount goes into the timeline and into the skill's damage. Changing one without
        // the other would make the boss's health disagree with the totals.
        timeline[random.int(0, seconds - 1)]! += amount;
        return amount;
      });
      return {
        skillCode: code,
        dot: false,
        events,
        hits: events,
        damage: hits.reduce((sum, amount) => sum + amount, 0),
        critEvents: random.int(0, events),
        backEvents: random.int(0, events),
        parryEvents: 0,
        perfectEvents: random.int(0, Math.floor(events / 3)),
        doubleEvents: random.int(0, Math.floor(events / 4)),
        endureEvents: 0,
        multiHitEvents: 0,
        multiHitDamage: 0,
        min: Math.min(...hits),
        max: Math.max(...hits),
      };
    },
  );
  const effect = random.pick(AION_EFFECTS);
  // Starts in the first half, as 500 is half a second in milliseconds. With 48 seconds the latest
  // start is 24,000 and the end 36,000, still inside the fight.
  const startMs = random.int(0, seconds * 500);
  const actor: ActorDetail = {
    key,
    skills,
    timeline,
    effects: [{ code: effect.code, startMs, endMs: startMs + 12_000, self: true }],
    damageTaken: { damage: random.int(4_000, 90_000), hits: random.int(5, 60) },
    deaths: [],
  };
  return actor;
}

/**
 * Each timeline must have exactly one entry for each of the seconds; a shorter one would turn the
 * sums into NaN.
 */
function combatDetail(actors: ActorDetail[], monster: SampleMonster, seconds: number) {
  const dealt = (second: number) =>
    actors.reduce((sum, { timeline }) => sum + timeline[second]!, 0);
  const damage = Array.from({ length: seconds }, (_, second) => dealt(second));
  // The boss has just as much health as the party dealt damage, so it ends at zero. Damage of 300,
  // 0 and 200 gives a maximum of 500 and health of 200, 200 and 0 at 0, 1000 and 2000 ms.
  const hpMax = damage.reduce((sum, amount) => sum + amount, 0);
  let hpLast = hpMax;
  const hp = damage.map((amount, second): [number, number] => {
    hpLast -= amount;
    return [second * 1000, hpLast];
  });
  const detail: CombatDetail = {
    version: 1,
    actors,
    targets: [
      { key: 't1', templateCode: monster.code, damage: hpMax, hpMax, hpLast, hp, effects: [] },
    ],
    primaryTargetKey: 't1',
    currentTargetKey: null,
    truncated: [],
    hitFlags: 'plotter',
  };
  return detail;
}

function total(actor: ActorDetail) {
  return actor.skills.reduce((sum, { damage }) => sum + damage, 0);
}

/**
 * Seconds must be above zero because of the division for the damage per second: 600,000 damage in
 * 120 seconds gives 5,000.
 */
function figures(detail: CombatDetail, startedAt: number, seconds: number) {
  const skills = detail.actors.flatMap((actor) => actor.skills);
  const damage = detail.actors.reduce((sum, actor) => sum + total(actor), 0);
  const events = skills.reduce((sum, skill) => sum + skill.events, 0);
  const elapsedMs = seconds * 1000;
  return {
    state: 'finalized' as const,
    reason: 'boss-defeated' as const,
    quality: 'pilot' as const,
    damage,
    events,
    hits: events,
    firstHitAt: startedAt,
    lastHitAt: startedAt + elapsedMs,
    elapsedMs,
    dps: (damage * 1000) / elapsedMs,
    rejectedMessages: 0,
    issues: [],
  };
}

/** In the form of the app's own keys, which are hashes. */
function sourceKey(name: string) {
  // Has its own seed, so it takes no draw from the fight's random source. Two fights with the same
  // name get the same key.
  const random = createRandom(`key of ${name}`);
  return Array.from({ length: 64 }, () => random.int(0, 15).toString(16)).join('');
}

/** A finished fight of a party, or of one character alone, that holds up to the app's own checks. */
export function sampleFight(
  name: string,
  group: Character[],
  monster: SampleMonster,
  startedAt: number,
  random: Random,
): UploadedFight {
  const seconds = random.int(48, 260);
  const alone = group.length === 1;
  // Actors keep the order of the group, which the member list below relies on when it looks them
  // up by place.
  const actors = group.map((character, place) =>
    actorDetail(character, alone ? 'own' : `member${place + 1}`, seconds, random),
  );
  const detail = combatDetail(actors, monster, seconds);
  const common = {
    version: 1 as const,
    sourceKey: sourceKey(name),
    adapterVersion: '1.0.0',
  };
  // The first of the group is the app's own character and becomes "member1" in a party. The group
  // must therefore not be empty.
  const own = group[0]!;
  const snapshot = { ...figures(detail, startedAt, seconds), ownServerId: own.serverId };
  if (alone) {
    const who = { ownName: own.name, ownClassId: own.classId as never };
    const power = { ownCombatPower: own.combatPower, ownCombatPowerSource: 'roster' as const };
    return { ...common, scope: 'own', snapshot: { ...snapshot, ...who, ...power, detail } };
  }
  const members = group.map((character, place) => ({
    key: actors[place]!.key,
    name: character.name,
    classId: character.classId as never,
    damage: total(actors[place]!),
    membership: 'party' as const,
    level: character.level,
    combatPower: character.combatPower,
    serverId: character.serverId,
  }));
  return {
    ...common,
    scope: 'party',
    snapshot: { ...snapshot, detail, source: 'capture', members, ownKey: 'member1' },
  };
}

export const fightBackups = defineTable<FightBackup>('fightBackups', ({ now, random, rows }) => {
  // The first match in the characters' table is the own character of every fight, so the order of
  // that table matters.
  const players = rows(characters).filter(({ id }) => id.startsWith('aion') && id !== 'aionalt');
  const own = players[0]!;
  const bosses = AION_MONSTERS.filter(({ boss, place }) => boss && place);
  return Array.from({ length: 38 }, (_, index): FightBackup => {
    // Goes through the bosses in steps of four, wrapping at the end. With nine bosses the places
    // would be 0, 4, 8, 3. An even number of bosses would leave some out.
    const monster = bosses[(index * 4) % bosses.length]!;
    // Indexes 4, 9, 14 and so on are fights alone.
    const alone = index % 5 === 4;
    const others = random.shuffled(players.slice(1)).slice(0, alone ? 0 : 3);
    // Fights lie about two days apart, the newest first. The first began at least three hours ago,
    // so its upload and listing, 10 and 11 minutes after the start, are in the past. The longest
    // fight takes 260 seconds, so it is over before the upload.
    const startedAt = now - index * 2 * DAY - random.int(3, 20) * HOUR;
    const listed = index % 3 === 0;
    return {
      id: `fight${index + 1}`,
      accountId: 'mira',
      fight: sampleFight(`fight ${index}`, [own, ...others], monster, startedAt, random),
      uploadedAt: startedAt + 10 * MINUTE,
      favorite: index === 2,
      listing: listed
        ? { state: 'listed', difficulty: null, listedAt: startedAt + 11 * MINUTE }
        : null,
    };
  });
});
