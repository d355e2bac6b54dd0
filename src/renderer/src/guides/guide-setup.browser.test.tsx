import { sampleGuide } from 'stand-ins/backend/world/daevanion-guides';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../ui/ui.css';
import type { GuideCharacterChoice } from '../backend/functions/guides';
import { guideMismatch } from './guide-mismatch';
import { GuideSetup } from './guide-setup';

const snapshot = sampleGuide('global', 'gladiator-dawn');
const actions = { onStart: vi.fn(), onBack: vi.fn(), onLink: vi.fn() };

const character = (name: string, fields: Partial<GuideCharacterChoice> = {}) => ({
  characterId: name,
  name,
  serverName: 'Siel',
  region: 'eu' as const,
  classId: 'gladiator',
  compatible: true,
  ...fields,
});
const mira = character('Mira');
const robin = character('Robin');
const cleric = character('Sela', { classId: 'cleric', compatible: false });

function setup(characters: GuideCharacterChoice[], activeCharacterId?: string | null) {
  return (
    <GuideSetup
      snapshot={snapshot}
      choices={{ known: true, value: characters, stale: false }}
      activeCharacterId={activeCharacterId}
      busy={false}
      error={null}
      {...actions}
    />
  );
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const picked = () =>
  page
    .getByRole('radio')
    .elements()
    .filter((radio) => (radio as HTMLInputElement).checked && radio.closest('label'))
    .map((radio) => (radio as HTMLInputElement).value);

test.each([
  ['the only one that fits', [mira, cleric], undefined, 'Use guide', []],
  ['nobody, when somebody else may be playing', [mira], null, 'Choose character', []],
  ['the active one of several', [mira, robin], 'Robin', 'Choose character', ['Robin']],
  ['nobody, when the active one does not fit', [mira, cleric], 'Sela', 'Choose character', []],
  ['nobody, when there is nobody', [], undefined, 'Choose character', []],
])('%s is picked beforehand', async (_name, characters, active, title, chosen) => {
  await render(setup(characters, active));
  await expect.element(page.getByRole('heading', { name: title })).toHaveFocus();
  expect(picked()).toEqual(chosen);
  const ready = title === 'Use guide' || chosen.length > 0;
  const action = button(title === 'Use guide' ? 'Use guide' : 'Continue');
  expect(action.elements()).toHaveLength(ready ? 1 : 0);
});

test('a character is picked, reviewed and sent off', async () => {
  const view = await render(setup([mira, robin, cleric], 'Sela'));
  await expect.element(page.getByRole('status')).toHaveTextContent('Sela is a Cleric.');
  await page.getByText('Robin').click();
  await button('Continue').click();
  await expect.element(page.getByText('Siel · Europe')).toBeVisible();
  await button('Back').click();
  expect(picked()).toEqual(['Robin']);
  await button('Continue').click();

  // Somebody who was picked and no longer fits leaves the choice to be made again.
  const gone = { ...robin, compatible: false };
  await view.rerender(setup([mira, gone], 'Mira'));
  await expect.element(page.getByRole('heading', { name: 'Choose character' })).toBeVisible();
  await page.getByText('Mira').click();
  await button('Use guide').click();
  expect(actions.onStart).toHaveBeenCalledExactlyOnceWith('Mira');
});

test.each([
  [mira, null],
  [character('Naw', { region: 'naw' }), null],
  [cleric, 'Sela is a Cleric. This guide is for Gladiator.'],
  [character('Kai', { region: 'kr' }), 'Kai plays in Korea. This guide uses Global.'],
  [
    character('Yu', { region: 'tw', classId: 'new' }),
    'Yu is a Unknown class. This guide is for Gladiator. Yu plays in Taiwan. This guide uses Global.',
  ],
])('what speaks against $name', (choice, sentences) => {
  expect(guideMismatch(choice, snapshot)).toBe(sentences);
});
