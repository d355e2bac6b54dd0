import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../ui/ui.css';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { type MeterFight, ownRanking } from '@/shared/fights/aion2-fight-entries';
import { openCombatBridge } from '../../../../../../tests/support/combat-bridge';
import { openPageBackend } from '../../../../../../tests/support/page-backend';
import { type DetailedFight, partyFight } from '../../../../../../tests/support/party-fight';
import { CATALOG } from '../../../../../../tests/support/saved-fights';
import { CombatBridgeContext } from '../../history/combat-bridge';
import { comparableFights, highestDpsFight } from './comparable-fights';
import { FightComparison } from './fight-comparison';

const fight = (key: string, fields: Partial<MeterFight> = {}, seed = 1): DetailedFight => {
  const made = partyFight({ seed, durationMs: 30_000 });
  return { ...made, sourceKey: key, ...fields } as DetailedFight;
};

const current = fight('current', { damage: 1000, dps: 100 });

async function show(shown: MeterFight, fights: readonly MeterFight[], backend = openPageBackend()) {
  await render(
    backend.around(
      <CombatBridgeContext value={openCombatBridge(backend, []).bridge}>
        <FightComparison fight={shown} fights={fights} catalog={CATALOG} />
      </CombatBridgeContext>,
    ),
  );
}

const baseline = () => page.getByRole('combobox', { name: 'Comparison baseline' });
const metric = (name: RegExp) => page.getByRole('row', { name });

test('only fights of the same kind against the same target can be compared', () => {
  const classOf = (classId: string | null) => ownRanking({ classId, damage: 1, dps: 1 });
  const own = fight('own', { scope: 'own', members: classOf('cleric') });
  const others = [
    current,
    fight('again'),
    fight('other target', { targetCode: 7 }),
    fight('live', { live: true }),
    fight('own cleric', { scope: 'own', members: classOf('cleric') }),
    fight('own ranger', { scope: 'own', members: classOf('ranger') }),
  ];
  const keys = (shown: MeterFight) =>
    comparableFights(shown, others).map(({ sourceKey }) => sourceKey);
  expect(keys(current)).toEqual(['again']);
  expect(keys(own)).toEqual(['own cleric']);
  expect(keys({ ...own, members: classOf(null) })).toEqual(['own cleric', 'own ranger']);
  expect(keys({ ...current, live: true })).toEqual([]);
  expect(keys({ ...current, targetCode: null })).toEqual([]);

  const rated = [null, 0, 5, 5].map((dps, place) => fight(`${place}`, { dps }));
  expect(highestDpsFight(rated)?.sourceKey).toBe('2');
  expect(highestDpsFight(rated.slice(0, 1))).toBeNull();
});

test('the best fight is the baseline until another one is chosen', async () => {
  const best = fight('best', { damage: 2000, dps: 200 }, 2);
  const unread = fight('unread', { damage: 0, dps: null, detail: null });
  await show(current, [unread, best, current]);
  await expect.element(baseline()).toHaveValue('best');
  await expect.element(metric(/^Whole-fight DPS/)).toHaveTextContent('100200-50.0%');
  await expect
    .element(page.getByRole('application', { name: /aligned to their first hits/ }))
    .toBeVisible();

  await baseline().selectOptions('unread');
  await expect.element(metric(/^Damage/)).toHaveTextContent('1k0—');
  await expect.element(metric(/^Peak DPS/)).toHaveTextContent(/——$/);
  await expect.element(page.getByText('Both fights need saved timing detail')).toBeVisible();
  await expect
    .element(page.getByRole('region', { name: 'Actor comparison' }))
    .not.toBeInTheDocument();
});

test('two players are compared by the shares of their skills', async () => {
  const [first, ...others] = current.detail.actors;
  const [skill] = first!.skills;
  const skills = Array.from({ length: 45 }, (_, place) => ({
    ...skill!,
    skillCode: 11_000_000 + place * 10_000,
    damage: 45 - place,
  }));
  const detail: CombatDetail = { ...current.detail, actors: [{ ...first!, skills }, ...others] };
  await show({ ...current, detail }, [fight('other')]);
  await expect.element(page.getByText('Select both actors', { exact: false })).toBeVisible();
  const actors = page.getByRole('combobox', { name: 'Baseline comparison actor' });
  await actors.selectOptions(first!.key);

  const rows = () =>
    page.getByRole('table', { name: 'Actor skill comparison' }).getByRole('row').elements();
  await expect.poll(() => rows().length).toBe(21);
  const oneSided = rows().find((row) => row.textContent?.includes('Not observed'));
  expect(oneSided?.textContent).toMatch(/Unavailable$/);
  await page.getByRole('button', { name: /^Show more skills/ }).click();
  expect(rows()).toHaveLength(41);
});

test('a baseline in the account brings its detail along', async () => {
  const backend = openPageBackend();
  const release = backend.hold('combat/fights:ownFightDetail');
  const backup = fight('backup', { detail: null, hasDetail: true, backupFightId: 'combat-fight1' });
  await show(current, [backup], backend);
  await expect.element(page.getByText('Loading baseline detail…')).toBeVisible();
  release();
  await expect.element(page.getByRole('region', { name: 'Actor comparison' })).toBeVisible();
  await expect.element(page.getByText('Loading baseline detail…')).not.toBeInTheDocument();
});

test.each([
  [{ live: true }, 'This fight is still going'],
  [{ targetCode: null }, 'No named target to compare on'],
  [{}, 'No earlier fight against this target'],
])('says why there is nothing to compare: %o', async (fields, title) => {
  await show({ ...current, ...fields }, []);
  await expect.element(page.getByRole('status')).toHaveTextContent(title);
});
