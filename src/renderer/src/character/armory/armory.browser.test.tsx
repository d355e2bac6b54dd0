import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import type { CharacterObservation } from '@/shared/channels/account';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import '../../ui/ui.css';
import type { ArmoryMatch } from './armory-link-requests';

const guideArmory = vi.fn();
let observe: (observation: CharacterObservation | null) => void = () => {};

window.bvVantor = {
  guideArmory,
  characterObservation: async () => null,
  onCharacterObservation(listener: typeof observe) {
    observe = listener;
    return () => {};
  },
  getAion2Meter: () => new Promise(() => {}),
  onAion2Meter: () => () => {},
} as unknown as VantorBridge;

const { ArmoryLink } = await import('./armory-link');
const { CharacterLinkChip, CharacterLinkNotice } = await import('./character-link-notice');

beforeEach(() => {
  vi.clearAllMocks();
  localStorage.clear();
  window.dispatchEvent(new StorageEvent('storage', { key: null }));
});

const match = (fields: Partial<ArmoryMatch>): ArmoryMatch => ({
  characterId: 'found',
  name: 'MIRABELLEDUCLAIRDELUNE',
  region: 'eu',
  serverId: 1301,
  serverName: 'Siel',
  classId: 'cleric',
  ...fields,
});

const button = (name: string) => page.getByRole('button', { name, exact: true });

test('a character is found, picked and linked to the one of the account that has its name', async () => {
  const backend = openPageBackend();
  const onLinked = vi.fn();
  await render(backend.around(<ArmoryLink onLinked={onLinked} />));
  await expect.element(button('Search Armory')).toBeDisabled();

  guideArmory.mockResolvedValueOnce({ status: 'ok', characters: [] });
  await page.getByLabelText('Character name').fill('  mirabelle ');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('No matching character.');
  expect(guideArmory).toHaveBeenCalledWith({
    action: 'search',
    name: 'mirabelle',
    region: 'global',
  });

  const other = match({ characterId: 'other', serverName: 'Zikel', classId: null });
  guideArmory.mockResolvedValueOnce({ status: 'ok', characters: [match({}), other] });
  await page.getByLabelText('Region').selectOptions('Europe');
  await button('Search Armory').click();
  await expect.element(page.getByRole('button', { name: /Siel/ })).toHaveFocus();
  await expect
    .element(page.getByRole('button', { name: /Zikel/ }))
    .toHaveTextContent('Unknown class · Zikel · Europe');

  guideArmory.mockResolvedValueOnce({ status: 'ok', key: 'profile' });
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('radio', { name: /^Mirabelle/ })).toBeChecked();
  await expect.element(page.getByRole('radio', { name: /^Mirabelle/ })).toHaveFocus();

  guideArmory.mockRejectedValueOnce(new Error('taken'));
  await button('Confirm link').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Could not link character. Try again in a moment.');
  guideArmory.mockResolvedValueOnce({ characterId: 'aionalt' });
  await button('Confirm link').click();
  await vi.waitFor(() => expect(onLinked).toHaveBeenCalledWith(undefined));
  expect(guideArmory).toHaveBeenLastCalledWith({
    action: 'link',
    key: 'profile',
    characterId: 'aionalt',
  });
});

test('without the list of own characters there is nothing to confirm', async () => {
  const backend = openPageBackend();
  const mend = backend.fail('aionArmory/access:unlinkedCharacters');
  const onLinked = vi.fn();
  await render(backend.around(<ArmoryLink onLinked={onLinked} />));
  guideArmory.mockResolvedValueOnce({ status: 'ok', characters: [match({ name: 'Nobody' })] });
  guideArmory.mockResolvedValueOnce({ status: 'ok', key: 'profile' });
  await page.getByLabelText('Character name').fill('Nobody');
  await button('Search Armory').click();
  await page.getByRole('button', { name: /Nobody/ }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Could not load your existing');
  await expect.element(page.getByRole('radio', { name: /New character/ })).toBeDisabled();
  mend();
  await expect.element(page.getByRole('radio', { name: /New character/ })).toBeEnabled();
  await expect.element(button('Confirm link')).toBeDisabled();
  await page.getByText('New character').click();
  guideArmory.mockResolvedValueOnce({ characterId: 'made' });
  await button('Confirm link').click();
  await vi.waitFor(() => expect(onLinked).toHaveBeenCalledWith('made'));
  expect(guideArmory).toHaveBeenLastCalledWith({ action: 'link', key: 'profile' });
});

function enterGame(playSessionId: string, serverId = 1302) {
  observe({
    identity: { name: 'Miravel', serverId, classId: 'cleric' },
    source: 'entry',
    playSessionId,
    observedAt: Date.now(),
  });
}

test('an unlinked character that enters the game is offered once in each play session', async () => {
  const backend = openPageBackend();
  const onLink = vi.fn();
  const onOpen = vi.fn();
  await render(
    backend.around(
      <>
        <CharacterLinkNotice accountId="mira" onLink={onLink} />
        <CharacterLinkChip accountId="mira" inCombat={false} onOpen={onOpen} />
      </>,
    ),
  );
  enterGame('one');
  await button('Link this character').click();
  expect(onLink).toHaveBeenCalledWith({ name: 'Miravel', serverId: 1302 });
  await expect
    .element(page.getByText(/You are playing on/))
    .toHaveTextContent(
      'You are playing on Nezekan · Europe. Your linked Miravel is on Siel · Europe',
    );
  await button('Link Miravel to Armory').click();
  expect(onOpen).toHaveBeenCalledOnce();

  await button('Later').last().click();
  await expect.element(button('Link this character')).not.toBeInTheDocument();
  enterGame('two');
  await button('Not my character').click();
  await expect.element(button('Link Miravel to Armory')).not.toBeInTheDocument();
  enterGame('three');
  await expect.element(button('Link this character')).not.toBeInTheDocument();

  localStorage.clear();
  window.dispatchEvent(new StorageEvent('storage', { key: null }));
  await expect.element(button('Link this character')).toBeVisible();
  enterGame('three', 1301);
  await expect.element(button('Link this character')).not.toBeInTheDocument();
});
