import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { AmountEvent, ExperimentalCombat } from '@/shared/aion2-combat/experimental';
import { ExperimentalCombatAnalysis } from './experimental-combat-analysis';

const hit = (fields: Partial<AmountEvent>): AmountEvent => ({
  atMs: 1000,
  kind: 'amount',
  source: 'e1',
  recipient: 'e2',
  amount: 1000,
  skillCode: 5,
  packetKind: 'direct',
  rawFlags: 0,
  ...fields,
});

const combat: ExperimentalCombat = {
  version: 1,
  metricsEnabled: true,
  metricsValidated: false,
  entities: [
    { key: 'e1', kind: 'own', templateCode: null },
    { key: 'e2', kind: 'party', templateCode: null },
    { key: 'e3', kind: 'npc', templateCode: 4 },
    { key: 'e4', kind: 'player', templateCode: null },
  ],
  events: [
    hit({ skillCode: 190_000_001 }),
    hit({ amount: 300 }),
    hit({ source: 'e3', recipient: 'e1', packetKind: 'periodic', rawFlags: 9, amount: 70 }),
    hit({ recipient: 'e4', amount: 6000 }),
    { atMs: 5000, kind: 'effect', source: 'e1', recipient: 'e3', code: 8, durationMs: 1500 },
    { atMs: 12_000, kind: 'effect', source: 'e1', recipient: 'e9', code: 8, durationMs: null },
    { atMs: 13_000, kind: 'hp', recipient: 'e1', remaining: 4321 },
  ],
  truncated: true,
};

test.each([
  ['defense', '4 observations70 incoming amount300 restoration received', 'HP reset · not counted'],
  ['healing', '1 observations300 sent · 25.0/s300 restoration received', 'Restoration'],
  ['pvp', '1 observations6,000 sent · 500.0/s0 incoming amount', 'You · e1 → Player · e4'],
  ['support', '2 observations', '5.000sYou · e1 → NPC · e3Effect applied8·1.50s'],
] as const)('%s sums what it lists', async (tab, totals, row) => {
  await render(<ExperimentalCombatAnalysis combat={combat} tab={tab} durationMs={10_000} />);
  const view = page.getByRole('region', { name: `${tab} experimental analysis` });
  await expect.element(view).toHaveTextContent(totals);
  await expect.element(view).toHaveTextContent(row);
  await expect.element(view).toHaveTextContent('These figures are partial.');
});

test('a fight without a record, or without anything to list, says so', async () => {
  const { rerender } = await render(<ExperimentalCombatAnalysis combat={null} tab="pvp" />);
  await expect.element(page.getByText('This fight predates')).toBeVisible();
  await rerender(
    <ExperimentalCombatAnalysis combat={{ ...combat, events: [] }} tab="pvp" durationMs={1000} />,
  );
  await expect.element(page.getByText('0 sent · 0.0/s')).toBeVisible();
  await expect.element(page.getByText('No matching observations')).toBeVisible();
});
