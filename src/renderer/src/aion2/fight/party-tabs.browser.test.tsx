import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../ui/ui.css';
import type { ActorDetail, EffectInterval } from '@/shared/fights/aion2-combat-detail';
import { type DetailedFight, partyFight } from '../../../../../tests/support/party-fight';
import { CATALOG } from '../../../../../tests/support/saved-fights';
import { TooltipProvider } from '../../ui/flat/tooltip';
import { deathCount } from './fight-player';
import { DeathsTab } from './tabs/deaths-tab';
import { EffectsTab } from './tabs/effects-tab';
import { HealingTab } from './tabs/healing-tab';
import { TakenTab } from './tabs/taken-tab';

const fight = partyFight({ durationMs: 60_000, scene: { players: 8 } });
const [first, second] = fight.members;

beforeEach(() => localStorage.clear());

function withActors(change: (actor: ActorDetail, place: number) => Partial<ActorDetail>) {
  const actors = fight.detail.actors.map((actor, place) => ({ ...actor, ...change(actor, place) }));
  return { ...fight, detail: { ...fight.detail, actors } };
}

async function open(Tab: typeof DeathsTab | typeof TakenTab, shown: DetailedFight) {
  const { container } = await render(
    <TooltipProvider>
      <Tab fight={shown} detail={shown.detail} catalog={CATALOG} />
    </TooltipProvider>,
  );
  return container;
}

test.each([
  ['no health was read', () => ({ deaths: undefined }), null, 'Deaths were not read'],
  ['nobody died', () => ({ deaths: [] }), 0, 'Nobody died'],
  [
    'some players were not read',
    (_: ActorDetail, place: number) => ({ deaths: place < 3 ? [] : undefined }),
    0,
    'Health was read for 3 of 8 players',
  ],
])('deaths where %s', async (_name, change, count, text) => {
  const shown = withActors(change);
  expect(deathCount(shown)).toBe(count);
  await open(DeathsTab, shown);
  await expect.element(page.getByText(text)).toBeVisible();
});

test('deaths tell the last hit and how long somebody stayed down', async () => {
  const source = { key: 'e1', kind: 'npc' as const, templateCode: 7 };
  const lastHit = { atMs: 9000, amount: 12_345, skillCode: 3, source };
  const shown = withActors(({ key }) => {
    if (key === first!.key) return { deaths: [{ atMs: 10_000, reviveAtMs: 17_500, lastHit }] };
    return { deaths: key === second!.key ? [{ atMs: 65_000, reviveAtMs: null }] : [] };
  });
  await open(DeathsTab, shown);
  const entries = page.getByRole('listitem');
  await expect
    .element(entries.first())
    .toHaveTextContent(`0:10${first!.name}last hit Skill #3 · #7Back 8 s later`);
  await expect
    .element(entries.last())
    .toHaveTextContent(`1:05${second!.name}diedStill down when the fight ended`);
  await expect.element(page.getByText('1 still down at the end')).toBeVisible();

  const running = await open(DeathsTab, { ...shown, live: true });
  await expect.element(running).toHaveTextContent(/1:05\S+diedDown$/);
  await expect.element(running).not.toHaveTextContent('at the end');
});

test('damage taken ranks the players by it', async () => {
  const shown = withActors((_, place) => ({
    damageTaken: place < 2 ? { damage: 500 + place * 400, hits: 4 - place * 3 } : undefined,
    deaths: [],
  }));
  await open(TakenTab, shown);
  const rows = page.getByRole('list', { name: 'Damage taken' }).getByRole('listitem');
  await expect.element(rows.first()).toHaveTextContent('90064.3%');
  expect(rows.elements()).toHaveLength(2);
  await expect.element(page.getByText('Party took 1.4k')).toBeVisible();
});

async function openHealing(shown: DetailedFight, chosenKey: string | null = null) {
  await render(
    <TooltipProvider>
      <HealingTab
        fight={shown}
        detail={shown.detail}
        catalog={CATALOG}
        chosenKey={chosenKey}
        onSelectActor={() => {}}
      />
    </TooltipProvider>,
  );
}

test('healing shows the top healer, or whoever is chosen', async () => {
  const healer = fight.members.toSorted((one, next) => next.healing! - one.healing!)[0]!;
  await openHealing(fight);
  const table = page.getByRole('table', { name: `${healer.name}'s healing by skill` });
  await expect.element(table).toBeVisible();
  await openHealing(fight, fight.members.find(({ healing }) => !healing)!.key);
  await expect.element(page.getByText("didn't heal in this fight")).toBeVisible();
});

test('healing that was only partly counted has no total', async () => {
  const members = fight.members.map((member, place) =>
    place === 0 ? { ...member, healing: null } : member,
  );
  await openHealing({ ...fight, members });
  await expect.element(page.getByText('Party healing — · — HPS')).toBeVisible();
  await openHealing({ ...fight, members: members.map((row) => ({ ...row, healing: null })) });
  await expect.element(page.getByText("Healing wasn't counted for this fight")).toBeVisible();
  await page.getByText('Raw restoration observations').last().click();
  await expect.element(page.getByRole('region', { name: 'healing experimental' })).toBeVisible();
});

const during = (code: number, startMs: number, endMs: number): EffectInterval => ({
  code,
  startMs,
  endMs,
  self: true,
});

test('effects count within the window, and their uses in the whole fight', async () => {
  const HASTE = 510001;
  const PASSIVE = 510007;
  const { detail } = withActors(() => ({
    effects: [
      during(HASTE, 0, 15_000),
      during(HASTE, 15_000, 30_000),
      during(HASTE, 45_000, 60_000),
      during(PASSIVE, 0, 10_000),
      during(1, 50_000, 51_000),
    ],
  }));
  const tab = (start: number, end: number) => (
    <TooltipProvider>
      <EffectsTab
        actorKey={detail.actors[0]!.key}
        detail={{ ...detail, targets: [] }}
        elapsedMs={60_000}
        catalog={CATALOG}
        interval={{ start, end }}
      />
    </TooltipProvider>
  );
  const { rerender } = await render(tab(0, 61));
  const cards = page.getByRole('list', { name: 'Effects' }).getByRole('listitem');
  await expect.element(cards.first()).toHaveTextContent('Hymn of Haste75% · 0:45 · ×3');
  expect(cards.elements()).toHaveLength(2);
  await page.getByRole('checkbox', { name: 'Show passives' }).click();
  expect(cards.elements()).toHaveLength(3);
  await rerender(tab(20, 40));
  await expect.element(cards.first()).toHaveTextContent('50% · 0:10 · ×3');
  expect(cards.elements()).toHaveLength(1);
  await page.getByRole('radio', { name: 'Debuffs' }).click();
  await expect.element(page.getByText('Nothing matches this filter.')).toBeVisible();
});
