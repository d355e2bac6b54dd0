import { Fragment } from 'react';
import { accounts } from 'stand-ins/backend/world/accounts';
import { clanRecaps, clanResults, robRunClans } from 'stand-ins/backend/world/rob-run';
import { type ClanNews, drawClanNews } from 'stand-ins/rob-run/clan-news';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import type { RobRunFrame } from '@/shared/capture/rob-run-capture';
import { pressUnanswered } from '../../../../../tests/support/late-answers';
import { openPageBackend, type PageBackend } from '../../../../../tests/support/page-backend';
import { FollowedCharacterProvider } from '../../player/followed-character';
import '../../ui/ui.css';
import { RobRunCaptureAccess } from './rob-run-capture-access';
import { RobRunCaptureNotice } from './rob-run-capture-notice';
import { RobRunReportsPage } from './rob-run-reports-page';
import { useRobRunCapture } from './use-rob-run-capture';

const frames = new Set<(frame: RobRunFrame) => void>();
const bridge = {
  platform: 'win32',
  setRobRunCaptureArmed: vi.fn(async (armed: boolean) => ({
    state: armed ? 'armed' : 'signed_out',
  })),
  reportRobRunCapture: vi.fn(async () => true),
  onRobRunFrame(listener: (frame: RobRunFrame) => void) {
    frames.add(listener);
    return () => void frames.delete(listener);
  },
};
window.bvVantor = bridge as unknown as VantorBridge;

beforeEach(() => {
  localStorage.clear();
  bridge.platform = 'win32';
  vi.clearAllMocks();
});

function Clan({ characterId, userId }: { characterId: string; userId: string }) {
  const followed = {
    characterId,
    characterName: 'Vesna',
    guildId: 'lowstreet',
    guildName: 'Rooks of Low Street',
    gameSlug: 'rob-run',
  };
  const capture = useRobRunCapture({ userId, followed });
  return (
    <FollowedCharacterProvider value={followed}>
      <Fragment key={capture.scope}>
        <RobRunCaptureAccess guildId="lowstreet" {...capture} />
        <RobRunCaptureNotice
          guildId="lowstreet"
          userId={userId}
          state={capture.state}
          onOpenReports={() => {}}
        />
      </Fragment>
      <div className="flex h-screen flex-col">
        <RobRunReportsPage capture={capture} />
      </div>
    </FollowedCharacterProvider>
  );
}

/** Vesna is an officer of the clan, Orrin a member. */
async function openReports(
  userId: 'vesna' | 'orrin' = 'vesna',
  prepare?: (backend: PageBackend) => void,
) {
  const backend = openPageBackend(userId);
  prepare?.(backend);
  const { followedCharacterId } = backend.table(accounts).get(userId)!;
  const { rerender } = await render(
    backend.around(<Clan userId={userId} characterId={followedCharacterId!} />),
  );
  return {
    backend,
    follow: (characterId: string) =>
      rerender(backend.around(<Clan userId={userId} characterId={characterId} />)),
  };
}

async function capture(news: ClanNews[], id = 1) {
  const picture = await fetch(drawClanNews(news).toDataURL());
  const png = new Uint8Array(await picture.arrayBuffer());
  const capturedAt = new Date(2025, 2, 1, 23, 50).getTime();
  for (const listener of frames) listener({ id, capturedAt, png });
}

const NEWS: ClanNews[] = [
  { heading: 'YESTERDAY' },
  { kind: 'CONFLICT WON', property: 'Old Tannery', clock: '14:30' },
];

/** Reading takes its time. */
const outcome = () =>
  expect.poll(() => bridge.reportRobRunCapture.mock.lastCall, { timeout: 15_000 });

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name });
const alert = page.getByRole('alert');
const failures = ({ cache }: PageBackend) =>
  cache.getQueryCache().findAll({ predicate: ({ state }) => state.status === 'error' }).length;

test('a captured picture of the game waits to be reviewed', async () => {
  const { backend, follow } = await openReports();
  const notice = page.getByText('Review the captured results in Reports.');
  await expect.element(notice).toBeVisible();
  await button('Got it').click();
  await expect.element(notice).not.toBeInTheDocument();

  await capture(NEWS);
  await outcome().toEqual([1, 'ready']);
  await expect.element(button('Review captured results')).toBeVisible();
  const recover = backend.fail('robRun/reports:access');
  await expect.poll(() => failures(backend)).toBe(1);
  recover();
  await expect.poll(() => failures(backend)).toBe(0);
  await button('Review captured results').click();
  await expect.element(page.getByLabelText('Screenshot date')).toHaveValue('2025-03-01');
  await expect.element(page.getByLabelText('Result date')).toHaveValue('2025-02-28');
  await expect.element(field('Game clock (24h)')).toHaveValue('14:30');
  await button('Clear draft').click();
  await expect.element(button('Review captured results')).not.toBeInTheDocument();

  await capture([{ heading: 'TODAY' }], 2);
  await outcome().toEqual([2, 'empty']);
  for (const listener of frames) listener({ id: 3, capturedAt: 0, png: new Uint8Array(40) });
  await outcome().toEqual([3, 'unreadable']);

  await capture(NEWS, 4);
  await follow('rob-pockets');
  await expect
    .poll(() => bridge.setRobRunCaptureArmed.mock.calls)
    .toEqual([[true], [false], [true]]);
  await capture([{ heading: 'TODAY' }], 5);
  await outcome().toEqual([5, 'empty']);
  expect(bridge.reportRobRunCapture).not.toHaveBeenCalledWith(4, expect.anything());
  await expect.element(button('Review captured results')).not.toBeInTheDocument();
}, 30_000);

test('results typed by hand are checked, kept after a failure and published with a recap', async () => {
  const { backend } = await openReports('vesna', ({ table }) => {
    table(robRunClans).update('lowstreet', { region: '' });
  });
  await button('Add result').click();
  await page.getByRole('checkbox').click();
  await button('Save and queue recap').click();
  await expect.element(alert).toHaveTextContent('Choose the game region.');
  await page.getByRole('combobox', { name: 'Game region' }).click();
  await page.getByRole('option', { name: 'East US' }).click();
  await userEvent.fill(field('Property or district'), ' Ferry Stairs ');
  await userEvent.fill(field('Game clock (24h)'), '7:05');
  await button('Save and queue recap').click();
  await expect.element(alert).toHaveTextContent('24-hour time on result 1.');

  await userEvent.fill(page.getByLabelText('Result date'), '2025-01-05');
  await userEvent.fill(field('Game clock (24h)'), '07:05');
  const mend = backend.fail('robRun/reports:publishResults');
  await button('Save and queue recap').click();
  await expect.element(alert).toHaveTextContent('Your draft is still here.');
  mend();
  const answer = backend.fail('robRun/reports:access');
  await expect.poll(() => failures(backend)).toBe(1);
  await expect.element(field('Property or district')).toHaveValue(' Ferry Stairs ');
  answer();
  await userEvent.dblClick(button('Save and queue recap'));
  await expect.element(page.getByText('1 result saved. Discord recap queued.')).toBeVisible();
  expect(backend.sent).toHaveLength(2);
  expect(backend.table(clanResults).find({ property: 'Ferry Stairs' })).toMatchObject({
    region: 'east-us',
    occurredAt: new Date(2025, 0, 5, 7, 5).getTime(),
  });
  const delivery = page.getByRole('region', { name: 'Discord recap delivery' });
  await expect.element(delivery).toHaveTextContent('Ferry Stairs');
});

test('results that were changed while an answer was late are still there', async () => {
  const { backend } = await openReports();
  await button('Add result').click();
  await userEvent.fill(field('Property or district'), 'Ferry Stairs');
  await userEvent.fill(page.getByLabelText('Result date'), '2025-01-05');
  await userEvent.fill(field('Game clock (24h)'), '07:05');
  const answer = backend.hold('robRun/reports:publishResults');
  pressUnanswered(button('Save results'));
  await expect.element(alert).toHaveTextContent('Your draft is still here.');
  await userEvent.fill(field('Game clock (24h)'), '17:05');
  answer();
  await expect.element(page.getByText('1 result saved.')).toBeVisible();
  await expect.element(field('Game clock (24h)')).toHaveValue('17:05');
  await button('Save results').click();
  await expect.element(field('Game clock (24h)')).not.toBeInTheDocument();
});

test('of two pictures at once the first is read, and that is said', async () => {
  await openReports();
  await expect.element(button('Choose screenshot')).toBeVisible();
  const picture = await (await fetch(drawClanNews(NEWS).toDataURL())).blob();
  const files = new DataTransfer();
  for (const name of ['one.png', 'two.png']) {
    files.items.add(new File([picture], name, { type: 'image/png' }));
  }
  document.dispatchEvent(new ClipboardEvent('paste', { clipboardData: files, bubbles: true }));
  await expect
    .element(field('Property or district'), { timeout: 15_000 })
    .toHaveValue('Old Tannery');
  await expect.element(alert).toHaveTextContent('Only the first was read.');
}, 30_000);

test('the first result after midnight is of the new day', async () => {
  await openReports();
  await expect.element(button('Add result')).toBeVisible();
  const nextYear = new Date().getFullYear() + 1;
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(nextYear, 0, 5, 0, 10) });
  await button('Add result').click();
  vi.useRealTimers();
  await expect.element(page.getByLabelText('Result date')).toHaveValue(`${nextYear}-01-05`);
});

test('a recap that may not have arrived is settled, and a failed one sent again', async () => {
  const { backend } = await openReports();
  await button(/^Verify Discord recap for Old Tannery, Conflict won, /).click();
  const dialog = page.getByRole('dialog');
  await expect.element(dialog).toHaveTextContent('original Discord channel and signup thread.');
  await dialog.getByRole('button', { name: "I checked, it's missing" }).click();
  await expect.element(page.getByText('Recap marked missing.')).toBeVisible();
  expect(backend.table(clanRecaps).get('lowstreet-recap0')).toMatchObject({ status: 'failed' });

  await button(/^Retry Discord recap for Lantern Yard/).click();
  await expect.element(dialog).toHaveTextContent('The destination changed.');
  await dialog.getByRole('button', { name: 'Queue retry' }).click();
  await expect.element(page.getByText('Discord retry queued.')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
});

test('a member sees what became of the results, and nothing is captured', async () => {
  await openReports('orrin');
  await expect.element(page.getByRole('region', { name: 'Recent results' })).toBeVisible();
  await expect.element(page.getByText('Old Tannery, Harbour Mill +3')).toBeVisible();
  expect(page.getByRole('form').elements()).toEqual([]);
  expect(page.getByRole('button').elements()).toEqual([]);
  expect(bridge.setRobRunCaptureArmed).not.toHaveBeenCalled();
});
