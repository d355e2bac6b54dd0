import { expect, test } from 'vitest';
import { OVERLAY_DIALOG_TABS, OVERLAY_SETTINGS_CATEGORIES } from '@/shared/overlay/overlay-dialog';
import { dialogNavigation, dialogNavigationId } from './dialog-navigation';

function groups(inputs: Parameters<typeof dialogNavigation>[0]) {
  return Object.fromEntries(
    dialogNavigation(inputs).map(({ label, destinations }) => [
      label,
      destinations.map(dialogNavigationId).join(' '),
    ]),
  );
}

test('lists every place once, and the set-up first while it needs the player', () => {
  const inputs = {
    tabs: OVERLAY_DIALOG_TABS,
    categories: OVERLAY_SETTINGS_CATEGORIES,
    setupAttention: false,
  };
  const calm = {
    'Start here': 'start',
    Combat: 'fights account pvp',
    Collection: 'pets',
    Overlays: 'meter guides buffs timers farming toolbar',
    Preferences: 'appearance shortcuts',
    Support: 'setup how-it-works debug changelog',
  };
  expect(groups(inputs)).toEqual(calm);
  expect(groups({ ...inputs, setupAttention: true })).toEqual({
    ...calm,
    'Needs attention': 'setup',
    Support: 'how-it-works debug changelog',
  });
});

test('leaves out what may not be shown', () => {
  expect(
    groups({
      tabs: ['guides', 'settings'],
      categories: ['appearance', 'shortcuts', 'changelog'],
      setupAttention: false,
    }),
  ).toEqual({ Overlays: 'guides', Preferences: 'appearance shortcuts', Support: 'changelog' });
});
