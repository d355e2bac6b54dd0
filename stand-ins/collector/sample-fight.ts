import { AION_SERVER } from 'stand-ins/backend/world/characters';
import { AION_CLASSES, AION_EFFECTS, AION_SKILLS, BOSS_SKILL } from 'stand-ins/backend/world/names';
import { AION_PLAYERS } from 'stand-ins/backend/world/players';
import { createRandom } from 'stand-ins/backend/world/random';
import {
  EXPERIMENTAL_COMBAT_LIMITS,
  type ExperimentalCombat,
  type ExperimentalEntity,
  type ExperimentalEvent,
} from '@/shared/aion2-combat/experimental';
import type { HealingSkillTotals } from '@/shared/aion2-combat/healing';
import { COMBAT_DETAIL_LIMITS } from '@/shared/aion2-combat/limits';
import type { ReplayDetail } from '@/shared/aion2-combat/replay';
import type { SkillAction } from '@/shared/aion2-combat/skill-actions';
import type { DeathRecord } from '@/shared/aion2-combat/survival';
import {
  type ActorDetail,
  type CombatDetail,
  detailInspection,
  type EffectInterval,
  type SkillTotals,
} from '@/shared/fights/aion2-combat-detail';
import type {
  EncounterFigures,
  EncounterReason,
  EncounterSnapshot,
} from '@/shared/fights/aion2-encounter';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { DUNGEON_BOSS, type FightScene } from './fight-scenes';

export interface SampleFightOptions {
  /** The same seed gives the same fight. */
  seed?: number;
  durationMs?: number;
  /** Epoch milliseconds of the first hit. */
  startedAt?: number;
  scene?: FightScene;
}

export interface ReadingForm {
  /** Why the fight ends here, before its time. */
  brokenOff?: EncounterReason;
  /** A running fight with all its detail, which it otherwise has only at the end. */
  whole?: boolean;
}

export interface SampleFight {
  /**
   * The party's reading after this much of the fight; without a time, the finished fight. A negative
   * time is before the first hit.
   */
  party(atMs?: number, form?: ReadingForm): PartyEncounter;
  /** The own character's reading of the same fight. */
  own(atMs?: number, form?: ReadingForm): EncounterSnapshot;
}

const STRENGTH = { dps: 1.2, tank: 0.7, support: 0.6, healer: 0.4 };
const PARTY_SIZE = 8;

/** The guild's first players; the first of them is the one at this machine. */
const PLAYERS = AION_PLAYERS.slice(0, PARTY_SIZE).map((name, i) => {
  const { id, role } = AION_CLASSES[i % AION_CLASSES.length]!;
  const skills = AION_SKILLS.filter((skill) => skill.classId === id).map((skill) => skill.code);
  const healer = role === 'healer' || role === 'support';
  return {
    name,
    classId: id,
    strength: STRENGTH[role],
    heals: healer ? skills.slice(0, 2) : [],
    attacks: healer ? skills.slice(2) : skills,
    power: 389_000 + i * 4310,
  };
});

const BUFF = AION_EFFECTS.find((effect) => !effect.debuff)!.code;
const PASSIVE = AION_EFFECTS.find(({ passive }) => passive)!.code;
const DEBUFF = AION_EFFECTS.find((effect) => effect.debuff)!.code;
const SAMPLE_MS = 500;
const PLAYER_HEALTH = 48_000;

const BEFORE_FIGHT: EncounterFigures = {
  state: 'waiting',
  reason: null,
  quality: 'pilot',
  damage: 0,
  events: 0,
  hits: 0,
  firstHitAt: null,
  lastHitAt: null,
  elapsedMs: 0,
  dps: null,
  healing: 0,
  hps: null,
  rejectedMessages: 0,
  issues: [],
  ownServerId: AION_SERVER,
};

interface Hit {
  atMs: number;
  player: number;
  target: number;
  skillCode: number;
  dot: boolean;
  damage: number;
  repeats: number;
  crit: boolean;
  back: boolean;
}

interface Heal {
  atMs: number;
  player: number;
  skillCode: number;
  dot: boolean;
  amount: number;
}

interface Script {
  hits: Hit[];
  heals: Heal[];
  casts: (SkillAction & { player: number })[];
  buffs: (EffectInterval & { player: number })[];
  debuffs: (EffectInterval & { target: number })[];
  deaths: (DeathRecord & { player: number })[];
}

type Timed = { atMs: number } | { startMs: number };

const timeOf = (event: Timed) => ('atMs' in event ? event.atMs : event.startMs);

/** What these players have done after this much of the fight. */
function soFar<Event extends Timed & { player: number }>(
  events: Event[],
  players: number[],
  until: number,
) {
  return events.filter((event) => players.includes(event.player) && timeOf(event) <= until);
}

/** Everything that will happen in the fight, in the order of time. */
function writeScript(seed: number, durationMs: number, scene: FightScene): Script {
  const { players, targets, harmless } = scene;
  const others = [...targets.keys()].slice(1);
  const { next: random, pick } = createRandom(`fight ${seed}`);
  const script: Script = { hits: [], heals: [], casts: [], buffs: [], debuffs: [], deaths: [] };
  for (const [player, { strength, heals, attacks }] of PLAYERS.slice(0, players).entries()) {
    const dies = player % 3 === 1 && !harmless;
    const diesAt = dies ? durationMs * (0.3 + random() * 0.4) : Number.POSITIVE_INFINITY;
    // The own character opens the fight, so that both readings begin at the same hit.
    let now = player === 0 ? 0 : 200 + random() * 1500;
    script.buffs.push({ player, code: PASSIVE, startMs: 0, endMs: null, self: true });
    while (now < durationMs) {
      const atMs = Math.round(now);
      now += 800 + random() * 600;
      if (atMs < diesAt && now >= diesAt) {
        const reviveAtMs = atMs + 15_000;
        const templateCode = targets[0]!;
        const kind = templateCode === null ? 'player' : 'npc';
        const source = { key: 'e1', kind, templateCode } as const;
        const lastHit = {
          atMs,
          amount: 9000 + Math.round(random() * 4000),
          skillCode: BOSS_SKILL.code,
          source,
        };
        script.deaths.push({ player, atMs: atMs + 40, reviveAtMs, lastHit });
        now = reviveAtMs + 1000;
      }
      if (heals.length > 0 && random() < 0.5) {
        const skillCode = pick(heals);
        const amount = Math.round(2500 + random() * 3000);
        script.heals.push({ atMs, player, skillCode, dot: random() < 0.3, amount });
        script.casts.push({ player, atMs, skillCode, kind: 'cast', remainingMs: null });
        continue;
      }
      const skillCode = pick(attacks);
      const target = random() < 0.92 || others.length === 0 ? 0 : pick(others);
      const crit = random() < 0.35;
      const repeats = random() < 0.2 ? 2 : 0;
      const damage = Math.round((4000 + random() * 6000) * strength * (crit ? 1.5 : 1));
      const back = random() < 0.5;
      const hit = { atMs, player, target, skillCode, dot: false, damage, repeats, crit, back };
      script.hits.push(hit);
      script.casts.push({ player, atMs, skillCode, kind: 'cast', remainingMs: 12_000 });
      if (skillCode === attacks[0]) {
        const interval = { code: BUFF, startMs: atMs, endMs: atMs + 10_000, self: true };
        script.buffs.push({ player, ...interval });
      }
      if (skillCode === attacks[2]) {
        const interval = {
          code: DEBUFF,
          startMs: atMs,
          endMs: atMs + 6000,
          self: false,
        };
        script.debuffs.push({ target, ...interval });
        for (let tick = atMs + 2000; tick <= atMs + 6000 && tick < durationMs; tick += 2000) {
          const part = Math.round(damage / 8);
          script.hits.push({
            ...hit,
            atMs: tick,
            dot: true,
            damage: part,
            repeats: 0,
            back: false,
          });
        }
      }
    }
  }
  for (const events of Object.values(script) as Timed[][]) {
    events.sort((a, b) => timeOf(a) - timeOf(b));
  }
  return script;
}

/** Adds an event to its skill's totals, which begin with the first one. */
function skillOf<Totals extends { skillCode: number; dot: boolean }>(
  skills: Totals[],
  event: { skillCode: number; dot: boolean },
  begin: () => Totals,
) {
  let totals = skills.find(
    (skill) => skill.skillCode === event.skillCode && skill.dot === event.dot,
  );
  if (!totals) {
    totals = begin();
    skills.push(totals);
  }
  return totals;
}

function addHit(skills: SkillTotals[], hit: Hit) {
  const { skillCode, dot, damage, repeats } = hit;
  const totals = skillOf(skills, hit, () => ({
    skillCode,
    dot,
    events: 0,
    hits: 0,
    damage: 0,
    critEvents: 0,
    backEvents: 0,
    parryEvents: 0,
    perfectEvents: 0,
    doubleEvents: 0,
    endureEvents: 0,
    multiHitEvents: 0,
    multiHitDamage: 0,
    min: damage,
    max: damage,
    frontEvents: 0,
    perfectBlockEvents: 0,
  }));
  totals.events++;
  totals.hits += 1 + repeats;
  totals.damage += damage;
  totals.critEvents += Number(hit.crit);
  totals.backEvents += Number(hit.back);
  totals.frontEvents = totals.events - totals.backEvents;
  totals.multiHitEvents += Number(repeats > 0);
  totals.multiHitDamage += repeats > 0 ? Math.round(damage / 3) : 0;
  totals.min = Math.min(totals.min, damage);
  totals.max = Math.max(totals.max, damage);
}

function addHeal(skills: HealingSkillTotals[], heal: Heal) {
  const { skillCode, dot, amount } = heal;
  const begin = () => ({ skillCode, dot, events: 0, amount: 0, min: amount, max: amount });
  const totals = skillOf(skills, heal, begin);
  totals.events++;
  totals.amount += amount;
  totals.min = Math.min(totals.min, amount);
  totals.max = Math.max(totals.max, amount);
}

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);

function without<Field extends string, Event extends Record<Field, unknown>>(
  field: Field,
  events: Event[],
): Omit<Event, Field>[] {
  return events.map(({ [field]: _, ...rest }) => rest);
}

/** Where somebody stands: the boss in the middle, players around it, adds at the edge. */
function place(atMs: number, angle: number, metres: number): [number, number, number] {
  const turn = angle + atMs / 90_000;
  const distance = 100 * metres * (1 + 0.25 * Math.sin(atMs / 7000 + angle * 2));
  const round = (value: number) => Math.round(value * 10) / 10;
  return [atMs, round(5200 + Math.cos(turn) * distance), round(3100 + Math.sin(turn) * distance)];
}

function readReplay(until: number, actors: ActorDetail[], targetKeys: string[]): ReplayDetail {
  const most = COMBAT_DETAIL_LIMITS.positionSamples;
  const stepMs = Math.max(SAMPLE_MS, Math.ceil(until / (most - 1)));
  const times = Array.from({ length: Math.floor(until / stepMs) + 1 }, (_, i) => i * stepMs);
  const isDown = ({ deaths = [] }: ActorDetail, at: number) =>
    deaths.some(({ atMs, reviveAtMs }) => at >= atMs && at < (reviveAtMs ?? until + 1));
  return {
    positions: [
      ...actors.map(({ key }, i) => ({
        key,
        samples: times.map((atMs) => place(atMs, i, 4 + (i % 3) * 5)),
      })),
      ...targetKeys.map((key, i) => ({
        key,
        samples: times.map((atMs) => place(atMs, i, i * 14)),
      })),
    ],
    health: actors.map((actor, i) => ({
      key: actor.key,
      max: PLAYER_HEALTH,
      samples: times.map((atMs) => [
        atMs,
        isDown(actor, atMs)
          ? 0
          : Math.round(PLAYER_HEALTH * (0.7 + 0.3 * Math.sin(atMs / 4000 + i))),
      ]),
    })),
    aims: times
      .filter((_, i) => i % 12 === 0)
      .map((atMs, i) => [atMs, targetKeys[0]!, actors[(i * 5) % actors.length]!.key]),
  };
}

const BLOW_MS = 2000;

/** The boss hits everybody, each as hard as it always does. */
function blows(player: number, until: number, { harmless }: FightScene) {
  const amount = Math.round(BLOW_MS * (0.4 + ((player * 5) % 8) / 5));
  const count = harmless ? 0 : 1 + Math.floor(until / BLOW_MS);
  return Array.from({ length: count }, (_, i) => ({ atMs: i * BLOW_MS, amount }));
}

function readStream(
  script: Script,
  until: number,
  players: number[],
  scene: FightScene,
): ExperimentalCombat {
  const keyOf = (player: number) => `e${10 + player}`;
  const entities: ExperimentalEntity[] = [
    ...scene.targets.map((templateCode, i) => ({
      key: `e${i + 1}`,
      kind: templateCode === null ? ('player' as const) : ('npc' as const),
      templateCode,
    })),
    ...players.map((player) => ({
      key: keyOf(player),
      kind: player === 0 ? ('own' as const) : ('party' as const),
      templateCode: null,
    })),
  ];
  const seen: ExperimentalEvent[] = soFar(script.hits, players, until).map((hit) => ({
    atMs: hit.atMs,
    recipient: `e${hit.target + 1}`,
    kind: 'amount',
    source: keyOf(hit.player),
    amount: hit.damage,
    skillCode: hit.skillCode,
    packetKind: hit.dot ? 'periodic' : 'direct',
    rawFlags: Number(hit.crit) * 3,
  }));
  const direct = { kind: 'amount', packetKind: 'direct', rawFlags: 0 } as const;
  for (const { atMs, player, skillCode, amount } of soFar(script.heals, players, until)) {
    const recipient = keyOf(players[atMs % players.length]!);
    seen.push({ ...direct, atMs, recipient, source: keyOf(player), amount, skillCode });
  }
  for (const { player, code, startMs, endMs } of soFar(script.buffs, players, until)) {
    const recipient = keyOf(player);
    const durationMs = endMs && endMs - startMs;
    const effect = { kind: 'effect', recipient, source: recipient, code, durationMs } as const;
    seen.push({ atMs: startMs, ...effect });
  }
  for (const player of players) {
    const { code: skillCode } = BOSS_SKILL;
    for (const blow of blows(player, until, scene)) {
      seen.push({ ...direct, ...blow, recipient: keyOf(player), source: 'e1', skillCode });
    }
  }
  for (const { atMs, player } of soFar(script.deaths, players, until)) {
    const recipient = keyOf(player);
    seen.push({ atMs, recipient, kind: 'hp', remaining: 0 }, { atMs, recipient, kind: 'death' });
  }
  return {
    version: 1,
    metricsEnabled: true,
    metricsValidated: false,
    entities,
    events: seen
      .sort((one, other) => one.atMs - other.atMs)
      .slice(0, EXPERIMENTAL_COMBAT_LIMITS.events),
    truncated: seen.length > EXPERIMENTAL_COMBAT_LIMITS.events,
  };
}

function readDetail(
  script: Script,
  until: number,
  players: number[],
  keyOf: (player: number) => string,
  scene: FightScene,
): CombatDetail {
  const hits = soFar(script.hits, players, until);
  const seconds = Math.floor((hits.at(-1)?.atMs ?? 0) / 1000) + 1;
  const actors = players.map((player): ActorDetail => {
    const own = <Event extends Timed & { player: number }>(events: Event[], most: number) =>
      without('player', soFar(events, [player], until).slice(0, most));
    const skills: SkillTotals[] = [];
    const timeline: number[] = Array(seconds).fill(0);
    for (const hit of hits) {
      if (hit.player !== player) continue;
      addHit(skills, hit);
      timeline[Math.floor(hit.atMs / 1000)]! += hit.damage;
    }
    const taken = blows(player, until, scene).map(({ amount }) => amount);
    const healingSkills: HealingSkillTotals[] = [];
    for (const heal of soFar(script.heals, [player], until)) addHeal(healingSkills, heal);
    return {
      key: keyOf(player),
      skills,
      timeline,
      effects: own(script.buffs, COMBAT_DETAIL_LIMITS.buffsPerEntity),
      healingSkills: healingSkills.sort((one, other) => other.amount - one.amount),
      damageTaken: { damage: sum(taken), hits: taken.length },
      deaths: own(script.deaths, COMBAT_DETAIL_LIMITS.deathsPerActor).map((death) => {
        const revived = death.reviveAtMs !== null && death.reviveAtMs <= until;
        return revived ? death : { ...death, reviveAtMs: null };
      }),
      skillActions: own(script.casts, COMBAT_DETAIL_LIMITS.skillActionsPerActor),
    };
  });

  const targets = scene.targets
    .map((templateCode, target) => {
      const health = sum(script.hits.map((hit) => (hit.target === target ? hit.damage : 0)));
      const taken = script.hits.filter((hit) => hit.target === target && hit.atMs <= until);
      const hp: [number, number][] = [[0, health]];
      let left = health;
      const everyMs = Math.max(1000, until / (COMBAT_DETAIL_LIMITS.hpSamples - 2));
      for (const hit of taken) {
        left -= hit.damage;
        const last = hp.at(-1)!;
        if (hit.atMs - last[0] >= everyMs) {
          hp.push([hit.atMs, left]);
        }
      }
      if (taken.length > 0) hp.push([taken.at(-1)!.atMs, left]);
      return {
        templateCode,
        damage: sum(hits.map((hit) => (hit.target === target ? hit.damage : 0))),
        hpMax: scene.hidesHealth ? null : health,
        hpLast: scene.hidesHealth ? null : left,
        hp: scene.hidesHealth ? [] : hp,
        effects: without(
          'target',
          script.debuffs.filter((debuff) => debuff.target === target && debuff.startMs <= until),
        ).slice(0, COMBAT_DETAIL_LIMITS.buffsPerEntity),
      };
    })
    .filter((target) => target.damage > 0)
    .sort((a, b) => b.damage - a.damage)
    .map((target, i) => ({ key: `t${i + 1}`, ...target }));

  return {
    version: 1,
    actors,
    targets,
    primaryTargetKey: 't1',
    currentTargetKey: 't1',
    truncated: [...actors, ...targets].some(
      ({ effects }) => effects.length === COMBAT_DETAIL_LIMITS.buffsPerEntity,
    )
      ? ['buffs']
      : [],
    hitFlags: 'plotter',
    experimental: readStream(script, until, players, scene),
    replay: readReplay(
      until,
      actors,
      targets.map((target) => target.key),
    ),
  };
}

/**
 * A made-up party fight against one boss and its helpers, as the collector reports it: everything
 * in it agrees, so readings taken one after another look like one fight going on.
 */
export function sampleFight(options: SampleFightOptions = {}): SampleFight {
  const { seed = 1, durationMs = 600_000, startedAt = Date.UTC(2026, 0, 10, 20) } = options;
  const { scene = DUNGEON_BOSS } = options;
  const script = writeScript(seed, durationMs, scene);

  function figures(
    until: number,
    players: number[],
    keyOf: (player: number) => string,
    { brokenOff, whole = false }: ReadingForm,
  ): EncounterFigures {
    if (until < 0) return BEFORE_FIGHT;
    const hits = soFar(script.hits, players, until);
    const heals = soFar(script.heals, players, until);
    const elapsedMs = hits.at(-1)?.atMs ?? 0;
    const damage = sum(hits.map((hit) => hit.damage));
    const healing = sum(heals.map((heal) => heal.amount));
    const perSecond = (amount: number) => (elapsedMs > 0 ? (amount * 1000) / elapsedMs : null);
    const ending = brokenOff ?? (until >= durationMs ? scene.ending : null);
    const detail = readDetail(script, until, players, keyOf, scene);
    return {
      state: ending ? 'finalized' : 'active',
      reason: ending,
      quality: 'pilot',
      damage,
      events: hits.length,
      hits: sum(hits.map((hit) => 1 + hit.repeats)),
      firstHitAt: startedAt,
      lastHitAt: startedAt + elapsedMs,
      elapsedMs,
      dps: perSecond(damage),
      healing,
      hps: perSecond(healing),
      rejectedMessages: 0,
      issues: [],
      ownServerId: AION_SERVER,
      ...(scene.timedParseMs && { timedParseMs: scene.timedParseMs }),
      ...(ending || whole ? { detail } : { inspection: detailInspection(detail) }),
    };
  }

  function active(player: number, until: number) {
    const times = (events: (Hit | Heal)[]) =>
      soFar(events, [player], until).map((event) => startedAt + event.atMs);
    const hits = times(script.hits);
    const heals = times(script.heals);
    return {
      firstHitAt: hits[0] ?? null,
      lastHitAt: hits.at(-1) ?? null,
      firstHealAt: heals[0] ?? null,
      lastHealAt: heals.at(-1) ?? null,
    };
  }

  return {
    party(atMs = durationMs, form = {}) {
      const everyone = [...PLAYERS.keys()].slice(0, scene.players);
      const keyOf = (player: number) => `member-${player + 1}`;
      return {
        ...figures(atMs, everyone, keyOf, form),
        source: 'capture',
        members: PLAYERS.slice(0, scene.players).map(({ name, classId, power }, player) => ({
          key: keyOf(player),
          name,
          classId,
          damage: sum(soFar(script.hits, [player], atMs).map((hit) => hit.damage)),
          healing: sum(soFar(script.heals, [player], atMs).map((heal) => heal.amount)),
          active: active(player, atMs),
          membership: 'party',
          level: 48,
          itemLevel: 3100 + player * 12,
          combatPower: power,
          serverId: AION_SERVER,
          leader: player === 1,
          ready: null,
        })),
        dungeonId: scene.dungeonId,
        ownKey: keyOf(0),
      };
    },
    own(atMs = durationMs, form = {}) {
      const self = PLAYERS[0]!;
      return {
        ...figures(atMs, [0], () => 'own', form),
        ownName: self.name,
        ownClassId: self.classId,
        ownCombatPower: self.power,
        ownCombatPowerSource: 'broadcast',
        active: active(0, atMs),
      };
    },
  };
}
