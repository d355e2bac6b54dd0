import { makeFunctionReference } from 'convex/server';
import { FIGHT_SCENES, type FightName } from 'stand-ins/collector/fight-scenes';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import type { CombatBridge } from '@/renderer/src/aion2/history/combat-bridge';
import { accountFightDetail } from '@/shared/fights/aion2-account-detail';
import {
  type FightPublication,
  listedCombat,
  type StoredCombat,
} from '@/shared/fights/aion2-combat-summary';
import { EMPTY_METER_STATUS, type MeterStatus } from '@/shared/fights/aion2-meter-status';
import { playedBridge } from './live-meter';
import type { PageBackend } from './page-backend';
import { CATALOG } from './saved-fights';

const HOUR = 3_600_000;

interface SavedCombat {
  fight?: FightName;
  scope?: 'own' | 'party';
  hoursAgo?: number;
  durationMs?: number;
  adapterVersion?: string;
}

/** A fight as the history on this PC holds it; the number makes its key. */
export function savedCombat(
  number: number,
  {
    fight = 'field-boss',
    scope = 'party',
    hoursAgo = number,
    durationMs = 40_000,
    adapterVersion = '0.17.0',
  }: SavedCombat = {},
): StoredCombat {
  const played = sampleFight({
    scene: { ...FIGHT_SCENES[fight], players: 4, durationMs },
    durationMs,
    // Between two full hours, so that its age reads the same throughout a test.
    startedAt: Date.now() - (hoursAgo + 0.5) * HOUR,
    seed: number,
  });
  const common = { version: 1 as const, sourceKey: `${number}`.padStart(64, '0'), adapterVersion };
  return scope === 'own'
    ? { ...common, scope, snapshot: played.own() }
    : { ...common, scope, snapshot: played.party() };
}

const IDLE: MeterStatus = { ...EMPTY_METER_STATUS, enabled: true, available: true };

const uploadFight = makeFunctionReference<
  'mutation',
  { game: 'aion-2'; fight: unknown },
  { uploadId: string; replaced: boolean }
>('combat/uploads:uploadFight');

type Member = (...args: never[]) => unknown;

/** A history of fights behind the bridge of a page, with the local world as its account. */
export function openCombatBridge(backend: PageBackend, combats: StoredCombat[], status = IDLE) {
  let revision = 1;
  let saved = combats;
  let favorites: string[] = [];
  const publications: Record<string, FightPublication> = {};
  const failing = new Map<string, string>();
  const held = new Map<string, Promise<void>>();
  const calls: { name: string; args: unknown[] }[] = [];
  const { bridge: meter, push } = playedBridge(status);

  async function favorite(sourceKey: string, on: boolean) {
    revision++;
    favorites = favorites.filter((key) => key !== sourceKey);
    if (on) favorites.push(sourceKey);
  }

  async function backUp(sourceKey: string) {
    const combat = structuredClone(saved.find((one) => one.sourceKey === sourceKey)!);
    const { snapshot } = combat;
    if (snapshot.detail) snapshot.detail = accountFightDetail(snapshot.detail);
    const result = await backend.client.mutation(uploadFight, { game: 'aion-2', fight: combat });
    revision++;
    publications[sourceKey] = { uploadId: result.uploadId, published: false };
    return result;
  }

  async function publish(sourceKey: string, published: boolean) {
    revision++;
    publications[sourceKey] = { ...publications[sourceKey]!, published };
    return { state: 'listed' };
  }

  const members: Omit<CombatBridge, keyof typeof meter> = {
    getAion2CombatCatalog: async () => ({ catalog: CATALOG, error: null }) as never,
    async getAion2CombatHistory(known, held) {
      if (known === revision) return { revision, unchanged: true, error: null };
      const order = saved.map(({ sourceKey }) => sourceKey);
      const lacking = saved.filter(({ sourceKey }) => !(held as string[]).includes(sourceKey));
      const combats = lacking.slice(0, 2).map(listedCombat);
      const answer = { revision, combats, order, publications, favorites, error: null };
      return structuredClone(answer);
    },
    async getAion2Combat(sourceKey) {
      return structuredClone(saved.find((combat) => combat.sourceKey === sourceKey) ?? null);
    },
    backUpAion2Combat: backUp,
    favoriteAion2Combat: favorite,
    async deleteAion2Combat(sourceKey) {
      revision++;
      saved = saved.filter((combat) => combat.sourceKey !== sourceKey);
    },
    async clearAion2Combats() {
      revision++;
      const before = saved.length;
      saved = saved.filter(({ sourceKey }) => favorites.includes(sourceKey));
      return { removed: before - saved.length, kept: saved.length };
    },
    aion2SupportReport: async () => '{}',
    recordFeatureUse() {},
    publishAion2Combat: (sourceKey) => publish(sourceKey, true),
    unpublishAion2Combat: (sourceKey) => publish(sourceKey, false),
    saveAion2FightImage: async (_area, name) => ({ file: `${name}.png` }),
    showAion2FightImage: async () => {},
  };

  const watched = Object.fromEntries(
    Object.entries(members as Record<string, Member>).map(([name, member]) => [
      name,
      async (...args: never[]) => {
        calls.push({ name, args });
        await held.get(name);
        const failure = failing.get(name);
        if (failure === undefined) return member(...args);
        throw new Error(failure);
      },
    ]),
  );

  return {
    bridge: { ...meter, ...watched } as CombatBridge,
    /** The requests of the page, the oldest first. */
    calls,
    /** Lets a status of the meter arrive. */
    push,
    /** A fight has ended and is saved. */
    save(combat: StoredCombat) {
      revision++;
      saved = [combat, ...saved];
    },
    /** Every request of this name fails until the returned function is called. */
    fail(name: keyof typeof members, sentence: string) {
      failing.set(name, sentence);
      return () => failing.delete(name);
    },
    /** Gives no answer to a request of this name until the returned function is called. */
    hold(name: keyof typeof members) {
      let release = () => {};
      held.set(name, new Promise((resolve) => (release = resolve)));
      return () => {
        held.delete(name);
        release();
      };
    },
  };
}
