import { ConvexError } from 'convex/values';
import { listings } from 'stand-ins/backend/world/market';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { VantorBridge } from '@/bridge/api';
import { openGuildPage } from '../../../../tests/support/guild-page';
import { pressUnanswered } from '../../../../tests/support/late-answers';
import type { PageBackend } from '../../../../tests/support/page-backend';
import { Unanswered } from '../backend/prompt-writes';
import '../ui/ui.css';
import { incomingTradeCode } from './incoming-trade-code';
import { MarketPage } from './market-page';

const bridge = {
  platform: 'win32',
  readMarketClipboard: vi.fn(async () => ''),
  copyMarketWhisper: vi.fn(async (_line: string) => {}),
};

beforeEach(() => {
  vi.clearAllMocks();
  bridge.readMarketClipboard.mockResolvedValue('');
  bridge.platform = 'win32';
  window.bvVantor = bridge as unknown as VantorBridge;
  incomingTradeCode.set(null);
});

async function openBoard(
  accountId: 'mira' | 'tamsin' = 'mira',
  prepare?: (backend: PageBackend) => void,
  width = 1100,
) {
  await page.viewport(width, 760);
  return openGuildPage(<MarketPage />, { accountId, prepare });
}

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const detail = page.getByRole('region', { name: 'Offer', exact: true });
const list = page.getByRole('region', { name: /^(Offers|My offers)$/ });
const dialog = page.getByRole('dialog');

const hex = (text: string) =>
  [...new TextEncoder().encode(text)].map((byte) => byte.toString(16).padStart(2, '0')).join('');

function codeOf(character: string, count = 5, id = 910010, name = 'Frostpetal') {
  const item = [id, count, hex(`item:${id}`), hex(name)];
  return ['BVM1', hex(character), hex('Emberfall'), ...item].join(':');
}

/** Leaves one offer of somebody else, at the top. */
function onlyOffer(backend: PageBackend) {
  const table = backend.table(listings);
  const offer = table.find({ itemName: "Oathbinder's Bulwark" })!;
  for (const { id } of table.all()) if (id !== offer.id) table.remove(id);
  table.update(offer.id, { publishedAt: Date.now(), interested: [] });
}

test('a member shows interest and gets the words for the seller', async () => {
  const { backend } = await openBoard('tamsin', onlyOffer);
  await userEvent.dblClick(button('I’m interested'));
  await expect.element(detail).toHaveTextContent('can whisper you in WoW. Nothing is reserved.');
  await expect.element(list).toHaveTextContent('Interested');
  await detail.getByRole('button', { name: /^Copy whisper/ }).click();
  expect(bridge.copyMarketWhisper.mock.calls[0]?.[0]).toMatch(
    /^\/w \S+ Hi! I’m interested in your Oathbinder's Bulwark ×1 on the trade board\.$/,
  );
  await expect.element(detail).toHaveTextContent('Copied');
  expect(backend.sent.filter(({ path }) => path.includes('setInterest'))).toHaveLength(1);
  await expect.element(button('Remove offer')).not.toBeInTheDocument();
});

test('an officer takes an offer off the board, once that is confirmed', async () => {
  await openBoard('mira', onlyOffer);
  await button('Remove offer').click();
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await button('Remove offer').click();
  await dialog.getByRole('button', { name: 'Remove offer' }).click();
  await expect.element(page.getByRole('status')).toHaveTextContent('Offer withdrawn.');
  await expect.element(page.getByText('No offers yet', { exact: true })).toBeVisible();
});

test('a newer offer doesn’t get under the pointer, and a refusal stays a refusal', async () => {
  const { backend } = await openBoard('mira');
  await page.getByRole('tab', { name: 'My offers' }).click();
  await expect.element(list).toHaveTextContent('Expired');
  await expect.element(detail).toHaveTextContent('Frostpetal ×20');
  const { id: _, ...newest } = backend.table(listings).find({ characterId: 'wow0', quantity: 20 })!;
  backend.table(listings).insert({ ...newest, quantity: 33, publishedAt: Date.now() });
  await expect.element(list).toHaveTextContent('Frostpetal ×33');
  const refusal = { code: 'CONFLICT', message: 'It was just collected.' };
  const recover = backend.fail('guildMarket/listings:close', new ConvexError(refusal));
  await button('Withdraw offer').click();
  await expect.element(detail.getByRole('alert')).toHaveTextContent(refusal.message);
  // Screen readers miss a text that arrives together with its region.
  await expect.element(page.getByRole('status')).toBeEmptyDOMElement();
  recover();
  await userEvent.dblClick(button('Mark delivered'));
  await expect.element(page.getByRole('status')).toHaveTextContent('Marked delivered.');
  expect(backend.table(listings).where({ quantity: 20, status: 'delivered' })).toHaveLength(1);
  expect(backend.table(listings).find({ quantity: 33 })?.status).toBe('available');
});

test('a refusal that comes late is not told of the offer shown next', async () => {
  const { backend } = await openBoard('tamsin');
  await list.getByRole('button', { name: /Oathbinder/ }).click();
  const answer = backend.hold('guildMarket/listings:setInterest');
  await button('I’m interested').click();
  const { id } = backend.table(listings).find({ itemName: "Oathbinder's Bulwark" })!;
  backend.table(listings).update(id, { status: 'withdrawn' });
  await expect.element(detail).not.toHaveTextContent('Oathbinder');
  answer();
  await expect
    .element(detail.getByRole('alert'))
    .toHaveTextContent("Oathbinder's Bulwark ×1: This offer is gone.");
});

const view = (name: string) => page.getByRole('tab', { name });

test('an offer whose dialog was closed on the way is published once', async () => {
  const { backend, character } = await openBoard();
  const code = codeOf(character.characterName);
  const answer = backend.hold('guildMarket/listings:publish');
  incomingTradeCode.set(code);
  await expect.element(dialog).toHaveTextContent('Frostpetal');
  await dialog.getByRole('button', { name: 'Publish offer' }).click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('Enter a price');
  await expect.element(dialog.getByLabelText('Gold')).toHaveFocus();
  await userEvent.keyboard('1');
  await dialog.getByLabelText('Silver').fill('50');
  await dialog.getByLabelText('Quantity').fill('3');
  await expect.element(dialog.getByRole('img', { name: '4 gold 50 silver' })).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  incomingTradeCode.set(code);
  await expect.element(dialog.getByRole('button', { name: 'Publishing…' })).toBeDisabled();
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await list.getByRole('button', { name: /Oathbinder/ }).click();
  incomingTradeCode.set(code);
  await expect.element(dialog).toBeVisible();
  answer();
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent('Offer published. Your guild can now see it.');
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(detail).toHaveTextContent('Oathbinder');
  const published = backend.sent.filter(({ path }) => path.endsWith(':publish'));
  expect(published.map(({ args }) => args)).toEqual([
    expect.objectContaining({ priceCopper: 45_000, quantity: 3 }),
  ]);
});

test('an offer whose answer was lost is not published again with the same item', async () => {
  const { backend, character } = await openBoard();
  const { mutation } = backend.client;
  const sending = vi.spyOn(backend.client, 'mutation');
  async function publish() {
    incomingTradeCode.set(codeOf(character.characterName, 7));
    await dialog.getByText('Free to guild').click();
    await dialog.getByRole('button', { name: 'Publish offer' }).click();
  }
  async function publishUnanswered() {
    sending.mockImplementationOnce(async (...call) => {
      await Reflect.apply(mutation, backend.client, call);
      throw new Unanswered();
    });
    await publish();
    await expect.element(dialog.getByRole('alert')).toHaveTextContent('It may have worked');
    await dialog.getByRole('button', { name: 'Cancel' }).click();
  }
  const published = () =>
    backend.table(listings).where({ characterId: 'wow0', quantity: 7, status: 'available' });

  await publishUnanswered();
  await publish();
  await expect.element(page.getByRole('status')).toHaveTextContent('Offer published.');
  expect(published()).toHaveLength(1);
  // Now that this is known, the same code stands for another stack.
  await publish();
  await expect.poll(published).toHaveLength(2);

  await publishUnanswered();
  await expect.poll(published).toHaveLength(3);
  await button('Withdraw offer').click();
  await expect.element(page.getByRole('status')).toHaveTextContent('Offer withdrawn.');
  await publish();
  await expect.poll(published).toHaveLength(3);
});

test('a late answer leaves the next item in the dialog', async () => {
  const { backend } = await openBoard();
  const answer = backend.hold('guildMarket/listings:publish');
  incomingTradeCode.set(codeOf('Mirawen'));
  await dialog.getByText('Free to guild').click();
  pressUnanswered(dialog.getByRole('button', { name: 'Publish offer' }));
  await dialog.getByRole('button', { name: 'Change item' }).click();
  await dialog.getByLabelText('Item code').fill(codeOf('Mirawen', 2, 14046, 'Runecloth Bag'));
  // That press must not publish it as well, on the former item's terms.
  await dialog.getByRole('button', { name: 'Continue' }).click();
  answer();
  await expect.element(page.getByText('Offer published.')).toBeInTheDocument();
  await expect.element(dialog).toHaveTextContent('Runecloth Bag');
  await dialog.getByRole('button', { name: 'Publish offer' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
});

test('what was just published is shown, and nothing that is newer later', async () => {
  // Frostpetals are on the board already, so that these aren't offered.
  bridge.readMarketClipboard.mockResolvedValue(codeOf('Mirawen', 7));
  const { backend, character } = await openBoard();
  await view('My offers').click();
  await expect.element(detail).toHaveTextContent('Frostpetal ×20');
  await view('Available').click();
  incomingTradeCode.set(codeOf(character.characterName));
  await dialog.getByText('Free to guild').click();
  await dialog.getByRole('button', { name: 'Publish offer' }).click();
  await expect.element(detail).toHaveTextContent('Frostpetal ×5');

  await view('Available').click();
  await expect.element(detail).toHaveTextContent('Frostpetal ×5');
  const { id: _, ...newest } = backend.table(listings).find({ itemName: "Oathbinder's Bulwark" })!;
  const added = { ...newest, quantity: 33, publishedAt: Date.now() + 1 };
  const { id } = backend.table(listings).insert(added);
  await expect.element(list).toHaveTextContent('×33');
  backend.table(listings).update(id, { quantity: 44 });
  await expect.element(list).toHaveTextContent('×44');
  await expect.element(detail).toHaveTextContent('Frostpetal ×5');
  expect(bridge.readMarketClipboard).toHaveBeenCalled();
  expect(button('Review offer').query()).toBeNull();
});

test('a copied code is offered until it is dismissed', async () => {
  bridge.readMarketClipboard.mockResolvedValue(codeOf('Mirawen', 7, 14046, 'Runecloth Bag'));
  await openBoard();
  const review = button('Review offer');
  await review.click();
  await expect.element(dialog).toHaveTextContent('From Mirawen · up to 7');
  await dialog.getByRole('button', { name: 'Close' }).click();
  await button('Dismiss').click();
  await expect.element(review).not.toBeInTheDocument();
  await button('New offer').click();
  await expect.element(dialog.getByLabelText('Item code')).toHaveFocus();
});

test('a code that can’t be offered says why, and leaves the field to another', async () => {
  await openBoard();
  incomingTradeCode.set(codeOf('Grumbold'));
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('Follow Mirawen in WoW');
  const field = dialog.getByLabelText('Item code');
  await field.fill('Frostpetal');
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('has no item code');
  bridge.readMarketClipboard.mockRejectedValue(new Error('Signed out'));
  bridge.platform = 'darwin';
  await dialog.getByRole('button', { name: 'Paste from clipboard' }).click();
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent('Couldn’t read the clipboard. Click the field and press Cmd+V.');
  await expect.element(field).toHaveFocus();
  // A code that is typed looks whole before it is.
  await field.fill(codeOf('mirawen').slice(0, -2));
  await expect.element(dialog.getByRole('button', { name: 'Continue' })).toBeEnabled();
  await field.fill(codeOf('mirawen'));
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog.getByRole('button', { name: 'Publish offer' })).toBeVisible();
});

test('a narrow board shows an offer only when it is opened, above the list', async () => {
  await openBoard('mira', undefined, 600);
  await expect.element(list).toBeVisible();
  await expect.element(detail).not.toBeInTheDocument();
  await button('Show more').click();
  await expect.element(button('Show more')).not.toBeInTheDocument();
  const row = list.getByRole('button', { name: /Signet of the Sunken Court/ });
  await row.click();
  await expect.element(detail).toBeInViewport();
  await page.getByRole('searchbox').fill('nothing like it');
  await page.getByText('Clear search', { exact: true }).click();
  await expect.element(row).toBeVisible();
});
