import { expect, test } from 'vitest';
import { validDestination } from '../app-destination';
import { maybe } from '../readers';
import { validDialogDestination } from './overlay-dialog';
import { pointerReportBudget, validPointerReport } from './overlay-pointer-report';
import {
  systemAlert,
  timerGroups,
  validPresence,
  validWidgetDrag,
  validWidgetPlacement,
} from './overlay-requests';

const validSystemAlert = maybe(systemAlert);
const validTimerGroups = maybe(timerGroups);

const rect = { x: -5.5, y: 0, width: 0, height: 20 };
const place = { widget: 'toolbar', rect, meterDocked: true };
const key = 'a1'.repeat(32);
const combat = { scope: 'own', sourceKey: key, startedAt: 1.5 };
const report = {
  kind: 'down',
  target: 'div[button]',
  control: 'Close',
  button: 0,
  captured: false,
};
const alert = { notificationId: 'n1', title: 'Raid', destination: { kind: 'account' } };

type Clean = (input: unknown) => unknown;

/** Each is refused as a whole. */
const REFUSED: [Clean, unknown[]][] = [
  [validPresence, [null, [], {}, { content: 'yes' }]],
  [
    validWidgetPlacement,
    [
      { ...place, widget: 'stage' },
      { ...place, rect: { ...rect, width: -1 } },
      { ...place, rect: { ...rect, x: Number.NaN } },
      { widget: 'meter' },
    ],
  ],
  [
    validWidgetDrag,
    [
      { widget: 'meter', grab: { x: 10_000, y: 0 } },
      { widget: 'meter', grab: [1, 2] },
      { widget: 'meter' },
    ],
  ],
  [
    validTimerGroups,
    ['buffs', ['buffs', 'buffs'], ['meter'], ['buffs', 'debuffs', 'cooldowns', 1]],
  ],
  [
    validDestination,
    [
      null,
      { kind: 'elsewhere' },
      { kind: 'activity' },
      { kind: 'loot', lootKind: 'gift', id: 'l1' },
    ],
  ],
  [
    validDialogDestination,
    [
      null,
      { tab: 'loot' },
      Object.create({ tab: 'fights' }),
      { tab: 'settings', category: 'sound' },
      { tab: 'fights', combat: null },
      { tab: 'fights', combat: { ...combat, sourceKey: key.toUpperCase() } },
      { tab: 'fights', combat: { ...combat, startedAt: 2 ** 53 } },
      { tab: 'fights', combat: { ...combat, actorKey: '' } },
      { tab: 'account', combat: { ...combat, tab: 'map' } },
    ],
  ],
  [
    validPointerReport,
    [
      { ...report, kind: 'wheel' },
      { ...report, target: 'Div' },
      { ...report, control: '' },
      { ...report, control: 'x'.repeat(49) },
      { ...report, control: 'a\nb' },
      { ...report, button: 5 },
    ],
  ],
  [
    validSystemAlert,
    [
      { ...alert, notificationId: 'n'.repeat(65) },
      { ...alert, notificationId: '' },
      { ...alert, title: 5 },
      { ...alert, destination: { kind: 'elsewhere' } },
    ],
  ],
];

/** What goes in, and what comes out where that differs. */
const TAKEN: [Clean, unknown, unknown?][] = [
  [validWidgetPlacement, place],
  [
    validWidgetPlacement,
    { ...place, widget: 'meter' },
    { widget: 'meter', rect, meterDocked: false },
  ],
  [validWidgetPlacement, { ...place, rect: null }, { ...place, rect: null, meterDocked: false }],
  [validWidgetDrag, { widget: 'hps', grab: { x: 9999.5, y: -1 } }],
  [validWidgetDrag, { widget: 'hps', grab: null }],
  [validTimerGroups, []],
  [validTimerGroups, ['cooldowns', 'buffs']],
  [validDestination, { kind: 'addons', more: 1 }, { kind: 'addons' }],
  [validDestination, { kind: 'loot', lootKind: 'roll', id: 'l1', guildId: 'g1' }],
  [validDialogDestination, { tab: 'settings', category: 'changelog' }],
  [validDialogDestination, { tab: 'guides', category: 'nonsense', combat: 1 }, { tab: 'guides' }],
  [validDialogDestination, { tab: 'fights', combat }],
  [validDialogDestination, { tab: 'account', combat: { ...combat, actorKey: 'a_-1', tab: 'pvp' } }],
  [validPointerReport, report],
  [validPointerReport, { ...report, target: 'my-element', control: null, button: -1 }],
  [validSystemAlert, alert, { ...alert, body: '' }],
  [
    validSystemAlert,
    { ...alert, title: 'x'.repeat(150), body: 'y'.repeat(600), silent: false },
    { ...alert, title: 'x'.repeat(100), body: 'y'.repeat(500), silent: false },
  ],
];

test('what a page sends is rebuilt, or refused as a whole', () => {
  for (const [clean, inputs] of REFUSED)
    for (const input of inputs)
      expect(clean(input), `${clean.name} ${JSON.stringify(input)}`).toBeNull();
  for (const [clean, input, output = input] of TAKEN)
    expect(clean(input), `${clean.name} ${JSON.stringify(input)}`).toEqual(output);
});

test('a budget of reports lasts a minute from its first one', () => {
  const spend = pointerReportBudget(2);
  const times = [500, 600, 700, 60_499, 60_500, 60_501, 60_502];
  expect(times.map(spend)).toEqual([true, true, false, false, true, true, false]);
});
