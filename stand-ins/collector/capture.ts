/*
 * Plays a list of fights as a stream of records to the parent process, with rests between them,
 * until it is stopped. A single loop sends the entry readings, rests, picks the next scene and
 * plays it step by step. Commands only change shared state, such as the reason to break off or the
 * timed parse, and the loop reads that state at its next step. In fast mode a made-up clock moves
 * instead of real waiting, so all times have to come from the same clock function.
 */
import { createRuntimeProbe } from '@/main/support/runtime-probe';
import { stopwatch } from '@/shared/clock';
import type { EncounterReason } from '@/shared/fights/aion2-encounter';
import { FIGHT_SCENES, type FightScene } from './fight-scenes';
import type { createGameFrames } from './game-frames';
import type { CollectorRecord, ParentLink } from './parent-link';
import type { Play } from './play';
import { sampleFight } from './sample-fight';
import {
  enterAbyss,
  entryReadings,
  leaveAbyss,
  runningReadings,
  skirmishSince,
  spoils,
} from './sample-readings';

/** How much of a fight passes from one pair of readings to the next. */
const STEP_MS = 200;
/** How often a running fight comes with all its detail. */
const WHOLE_EVERY_MS = 4000;
const SECOND = 1000;
const PERFORMANCE_EVERY_MS = 10_000;

/**
 * Records with lacking or wrongly typed fields and with kinds named like object built-ins. The
 * last one replaces the protocol number, since the link spreads a record's fields over its own.
 */
const NONSENSE: CollectorRecord[] = [
  { kind: 'encounter' },
  { kind: 'encounter', snapshot: { state: 'active', damage: 'much', detail: [[]] } },
  { kind: 'party', snapshot: { source: 'capture', members: [null, 7] } },
  { kind: 'own-identity', identity: { name: ' ', serverId: -1 } },
  { kind: 'own-pets', reading: [] },
  { kind: 'constructor', snapshot: {} },
  { kind: '__proto__', toString: null },
  { protocol: 2, kind: 'capture-ended' },
];

/** Plays the game: one fight after the other, until it is told to stop. */
export function createCapture(
  link: ParentLink,
  play: Play,
  frames: ReturnType<typeof createGameFrames>,
) {
  let capturing = false;
  // Picks the next scene and seeds each fight. It outlives a capture, so a later start goes on
  // where the last one ended.
  let played = 0;
  /** Why the fight under way ends before its time. */
  let brokenOff: EncounterReason | null = null;
  // Ends the wait under way in pass. Calling it after that wait is over does nothing.
  let wake = () => {};
  let timedParse: { durationMs: number | null; templates: readonly number[] } | null = null;
  /** Fights that are played fast lie in the past, one after the other, as if they had taken place. */
  let fastNow = Date.now() - play.fights.reduce((sum, name) => sum + lengthOf(name), 0);

  function lengthOf(name: keyof typeof FIGHT_SCENES) {
    // The rest before a fight counts too: two fights of 45000 with pauses of 1000 put the start of
    // the fast clock 92000 ms back.
    return play.pauseMs + (play.durationMs ?? FIGHT_SCENES[name].durationMs);
  }

  const now = () => (play.fast ? Math.round(fastNow) : Date.now());

  /** Lets time go by, less of it when something happens meanwhile. */
  async function pass(ms: number) {
    if (play.fast) {
      fastNow += ms;
      return;
    }
    await new Promise<void>((resolve) => {
      const timer = setTimeout(resolve, ms);
      wake = () => {
        clearTimeout(timer);
        resolve();
      };
    });
  }

  async function send(record: CollectorRecord) {
    frames.note(record.kind);
    await link.send(record);
  }

  async function sendAll(records: CollectorRecord[]) {
    // One after the other, so that records keep their order and a slow reader holds them back.
    for (const record of records) await send(record);
  }

  async function makeTrouble(atMs: number) {
    if (!play.trouble || atMs < play.troubleAfterMs) return;
    if (play.trouble === 'crash') process.exit(1);
    // Never settles, so the fight hangs here and even a stop can't bring the capture to its end.
    if (play.trouble === 'stall') await new Promise(() => {});
    // Repeated at each step from then on, between valid readings.
    if (play.trouble === 'broken-records') await sendAll(NONSENSE);
  }

  // Only looks at the next scene and doesn't use it up; fight does that by counting. Null means
  // nothing is left, or that the list is empty.
  function nextScene(): FightScene | null {
    if (!play.loop && played >= play.fights.length) return null;
    const name = play.fights[played % play.fights.length];
    if (!name) return null;
    const scene = { ...FIGHT_SCENES[name] };
    const { durationMs, templates } = timedParse ?? {};
    // A timed parse applies only if the main target is among its templates, and its length then
    // wins over the configured one.
    if (durationMs && templates?.includes(scene.targets[0] ?? 0)) {
      return { ...scene, durationMs, timedParseMs: durationMs, ending: 'timed-parse' };
    }
    return { ...scene, durationMs: play.durationMs ?? scene.durationMs };
  }

  async function fight(scene: FightScene) {
    played++;
    // Clears a reason that came in during the rest, which would otherwise end this fight at its
    // first step.
    brokenOff = null;
    const { durationMs, players } = scene;
    // Moves the start back so that the fight seems to have been running already when the first
    // reading goes out.
    const startedAt = now() - play.underwayMs;
    const seenFor = stopwatch();
    /** The fight goes on as it did when somebody sets the system's clock. */
    const passed = () => (play.fast ? now() - startedAt : play.underwayMs + Math.round(seenFor()));
    const skirmish = scene.targets[0] === null;
    const readings = sampleFight({ seed: played, durationMs, startedAt, scene });
    if (skirmish) await send(enterAbyss(startedAt));

    let before = readings.party(-1);
    let wholeAt = 0;
    for (let ended = false, second = -1; !ended; ) {
      // Capped so that the last reading falls exactly on the fight's end, even if a step
      // overshoots it.
      const atMs = Math.min(passed(), durationMs);
      const whole = atMs - wholeAt >= WHOLE_EVERY_MS;
      if (whole) wholeAt = atMs;
      const form = { whole, ...(brokenOff !== null && { brokenOff }) };
      // Nothing is awaited between the form and this line, so the reading that carries the reason
      // is also the last one.
      ended = brokenOff !== null || atMs === durationMs;
      await send({ kind: 'encounter', snapshot: readings.own(atMs, form) });
      const party = readings.party(atMs, form);
      await send({ kind: 'party', snapshot: players > 1 ? party : null });
      if (skirmish) await send(skirmishSince(before, party, now()));
      before = party;
      // Runs once for each new second: at 0 but not at 200 to 800, then again at 1000.
      if (Math.floor(atMs / SECOND) > second) {
        second = Math.floor(atMs / SECOND);
        await sendAll(runningReadings(now()));
      }
      await makeTrouble(atMs);
      if (!ended) await pass(STEP_MS);
    }
    await send(skirmish ? leaveAbyss(now()) : spoils(now()));
  }

  async function rest(ms: number) {
    // A rest of 2500 passes as 1000, 1000 and 500, with a sign of life before each part. A stop
    // ends it early.
    for (let rested = 0; capturing && rested < ms; rested += SECOND) {
      await send({ kind: 'capture-live' });
      await sendAll(runningReadings(now()));
      await pass(Math.min(SECOND, ms - rested));
    }
  }

  /** Tells how this process is doing, for the app's profile, until the capture ends. */
  function reportPerformance() {
    const probe = createRuntimeProbe();
    // Goes to the link directly, so these reports don't show up among the noted frames.
    const report = () => void link.send({ kind: 'session-performance', sample: probe.read() });
    report();
    const timer = setInterval(report, PERFORMANCE_EVERY_MS);
    return () => {
      clearInterval(timer);
      probe.dispose();
    };
  }

  async function run() {
    const endReports = reportPerformance();
    await sendAll(entryReadings(now()));
    const scene = nextScene();
    if (scene) {
      // Shows the coming fight as it stands before its first moment, ahead of the rest.
      const readings = sampleFight({ scene, durationMs: SECOND });
      await send({ kind: 'encounter', snapshot: readings.own(-1) });
      if (scene.players > 1) await send({ kind: 'party', snapshot: readings.party(-1) });
    }
    while (capturing) {
      await rest(play.pauseMs);
      // Asked for after the rest, so that a timed parse set meanwhile still counts.
      const next = nextScene();
      if (capturing && next) await fight(next);
      if (next) continue;
      // Nothing is left to play. Time must not fly then, nor the app take this for a dead capture.
      await send({ kind: 'capture-live' });
      // Not a wait that wake can end, so a stop takes effect here within a second.
      await new Promise((resolve) => setTimeout(resolve, SECOND));
    }
    // Comes first so that no report follows the end of the capture.
    endReports();
    await send({ kind: 'capture-ended' });
  }

  function breakOff(reason: EncounterReason) {
    brokenOff = reason;
    // Lets the loop see the reason now rather than after the remainder of its step.
    wake();
  }

  return {
    start() {
      if (capturing) return;
      capturing = true;
      void run();
    },
    stop() {
      if (play.trouble === 'ignore-stop') return;
      capturing = false;
      breakOff('stopped');
    },
    finishFight: () => breakOff('combat-ended'),
    setTimedParse(rules: NonNullable<typeof timedParse>) {
      timedParse = rules;
    },
  };
}
