import { expect, test } from 'vitest';
import {
  dialogTabs,
  settingsCategories,
  shownDialogTab,
  shownSettingsCategory,
} from './overlay-dialog';

const NO_GAMES = { combat: false, pets: false, guides: false };

test.each([
  ['signed out', { signedIn: false, backups: false, games: NO_GAMES }, 'settings'],
  ['without a game', { signedIn: true, backups: true, games: NO_GAMES }, 'debug settings start'],
  [
    'not connected',
    { signedIn: true, backups: false, pvp: true },
    'fights pets pvp debug settings start',
  ],
  [
    'without PvP',
    { signedIn: true, backups: true },
    'fights guides pets account debug settings start',
  ],
] as const)('tabs: %s', (_case, inputs, tabs) => {
  expect(dialogTabs(inputs).join(' ')).toBe(tabs);
});

test.each([
  ['nothing applies', { meter: false, toolbar: false }, 'appearance shortcuts changelog'],
  [
    'farming needs the toolbar',
    { meter: true, toolbar: false, farming: true },
    'meter buffs appearance shortcuts how-it-works changelog',
  ],
  [
    'the set-up is in order',
    { meter: false, toolbar: true, timers: false, farming: true, setup: 'listed' },
    'farming toolbar appearance shortcuts setup how-it-works changelog',
  ],
  [
    'the set-up needs the player',
    { meter: true, toolbar: true, setup: 'attention' },
    'setup meter buffs timers toolbar appearance shortcuts how-it-works changelog',
  ],
] as const)('categories: %s', (_case, inputs, categories) => {
  expect(settingsCategories(inputs).join(' ')).toBe(categories);
});

test('a place that can’t be shown gives way to the first one that can', () => {
  expect(shownDialogTab('account', ['fights', 'account'])).toBe('account');
  expect(shownDialogTab('fights', ['debug', 'settings', 'start'])).toBe('debug');
  expect(shownDialogTab('fights', [])).toBe('settings');
  expect(shownSettingsCategory('shortcuts', ['setup', 'shortcuts'])).toBe('shortcuts');
  expect(shownSettingsCategory('farming', ['setup', 'shortcuts'])).toBe('setup');
  expect(shownSettingsCategory(undefined, [])).toBe('appearance');
});
