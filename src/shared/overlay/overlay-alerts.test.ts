import { expect, test } from 'vitest';
import {
  clearAlerts,
  dismissAlert,
  emptyAlertFeed,
  type InboxNotification,
  isCraftingPage,
  type OverlayAlertFeed,
  overlayAlert,
  receiveInbox,
  releaseAlert,
  showAlerts,
} from './overlay-alerts';

const MINUTE = 60_000;
const NOW = 100 * MINUTE;

function notice(id: string, fields: Partial<InboxNotification> = {}): InboxNotification {
  return {
    id,
    category: 'guild',
    kind: 'news',
    title: id,
    body: '',
    createdAt: NOW - MINUTE,
    readAt: null,
    destination: { kind: 'guild_page' },
    scope: {},
    ...fields,
  };
}

/** Alerts named by letters, each made a moment after the one before. */
function alerts(names: string) {
  return [...names].map((name, index) => overlayAlert(notice(name, { createdAt: index })));
}

/** The shown alerts, leaving ones in capitals, and behind the line those that wait. */
function picture({ shown, waiting }: OverlayAlertFeed) {
  const cards = shown.map(({ id, leaving }) => (leaving ? id.toUpperCase() : id));
  return `${cards.join('')}|${waiting.map(({ id }) => id).join('')}`;
}

test('only what comes after the first delivery, unread and fresh, becomes an alert', () => {
  const before = [notice('a'), notice('b')];
  const first = receiveInbox(emptyAlertFeed(), before, NOW);
  expect(first.arrived).toEqual([]);
  expect(first.feed).toMatchObject({ seeded: true, seen: new Set(['a', 'b']) });

  const delivery = [
    notice('read', { readAt: NOW }),
    notice('old', { createdAt: NOW - 16 * MINUTE }),
    notice('fresh', { createdAt: NOW - 15 * MINUTE }),
    ...before,
  ];
  const second = receiveInbox(first.feed, delivery, NOW);
  expect(second.arrived.map(({ id }) => id)).toEqual(['fresh']);
  const again = delivery.map((row) => ({ ...row, readAt: null, createdAt: NOW }));
  expect(receiveInbox(second.feed, again, NOW).arrived).toEqual([]);
  expect(receiveInbox(emptyAlertFeed(), [], NOW).feed.seeded).toBe(true);
});

test('what is read elsewhere leaves', () => {
  const feed = showAlerts(emptyAlertFeed(), alerts('abcde'));
  expect(picture(feed)).toBe('cba|de');
  const read = [notice('b', { readAt: NOW }), notice('d', { readAt: NOW }), notice('a')];
  const after = receiveInbox(feed, read, NOW).feed;
  expect(picture(after)).toBe('cBa|e');
  expect(after.shown[0]).toBe(feed.shown[0]);
});

test('the oldest take the free slots, in front of the cards that are there', () => {
  const two = showAlerts(emptyAlertFeed(), alerts('ab'));
  expect(picture(showAlerts(two, alerts('abc')))).toBe('cba|');
  const full = showAlerts(two, alerts('..cde').slice(2).reverse());
  expect(picture(full)).toBe('cba|de');
  expect(showAlerts(full, alerts('ad'))).toBe(full);
});

test('a card keeps its slot until it is gone', () => {
  const full = showAlerts(emptyAlertFeed(), alerts('abc'));
  const leaving = dismissAlert(full, 'b');
  expect(picture(leaving)).toBe('cBa|');
  const queued = showAlerts(leaving, alerts('...d').slice(3));
  expect(picture(queued)).toBe('cBa|d');
  expect(picture(releaseAlert(queued, 'b'))).toBe('cad|');
  expect(picture(dismissAlert(queued, 'd'))).toBe('cBa|');
  expect(dismissAlert(queued, 'b')).toBe(queued);
  expect(dismissAlert(queued, 'x')).toBe(queued);
  expect(releaseAlert(queued, 'd')).toBe(queued);
});

test('clearing drops the queue for good', () => {
  const cleared = clearAlerts(showAlerts(emptyAlertFeed(), alerts('abcde')));
  expect(picture(cleared)).toBe('CBA|');
  expect(picture(['a', 'b', 'c'].reduce(releaseAlert, cleared))).toBe('|');
});

test('an alert says whom it is about', () => {
  const scope = { characterId: 'aion0', characterName: 'Miravel', guildName: 'Ashen Lanterns' };
  expect(overlayAlert(notice('a', { scope }))).toMatchObject({
    context: 'Miravel · Ashen Lanterns',
    scopeCharacterId: 'aion0',
  });
  expect(overlayAlert(notice('a', { scope: { guildName: 'Owls' } })).context).toBe('Owls');
  expect(overlayAlert(notice('a'))).toMatchObject({ context: null, scopeCharacterId: null });
  expect(isCraftingPage({ kind: 'guild_page', page: 'crafter_hub' })).toBe(true);
  expect(isCraftingPage({ kind: 'activity', page: 'crafting' })).toBe(false);
});
