import { accounts } from 'stand-ins/backend/world/accounts';
import { activities } from 'stand-ins/backend/world/activities';
import { allowanceCharacters } from 'stand-ins/backend/world/readings';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../overlay.css';
import type { OverlayStatus } from '@/shared/overlay/overlay';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../../tests/support/overlay-bridge';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import {
  closePanel,
  finishPanelClose,
  finishPanelOpen,
  openPanel,
  overlayStatus,
  panelPhase,
  useOverlayStatus,
  usePanelPhase,
} from '../../hud/overlay-state';
import { incomingTradeCode } from '../../market/incoming-trade-code';
import { ExpandedSection } from './expanded-section';
import {
  openDetail,
  openTradeBoard,
  selectTab,
  togglePanelScreen,
  toggleTimersScreen,
  usePanelScreen,
  useShownTimerCategory,
} from './panel-screens';
import { TodayScreen } from './today-screen';

const { bridge } = openOverlayBridge();

const WARCRAFT: OverlayStatus = {
  ...SHOWN_STATUS,
  runningGame: 'World of Warcraft',
  runningGameId: 'wow',
};

function Panel({ userId = 'mira' }: { userId?: string | null }) {
  const phase = usePanelPhase();
  const { runningGame } = useOverlayStatus();
  if (phase === 'closed') return null;
  return (
    <div className="flex w-95 flex-col">
      <ExpandedSection
        phase={phase}
        connectedUserId={userId}
        runningGame={runningGame}
        partyOnScreen
      />
    </div>
  );
}

const panel = page.getByRole('region', { name: 'Brevane panel' });
const tab = (name: string | RegExp) =>
  panel.getByRole('navigation', { name: 'Sections' }).getByRole('button', { name });

beforeEach(() => {
  overlayStatus.set(SHOWN_STATUS);
  selectTab('home');
  openPanel();
  finishPanelOpen();
});

afterEach(() => {
  closePanel();
  finishPanelClose();
  incomingTradeCode.set(null);
  vi.clearAllMocks();
});

function Told() {
  const { tab, detail } = usePanelScreen();
  return [usePanelPhase(), tab, detail?.kind ?? '-', useShownTimerCategory() ?? '-'].join(' ');
}

test('a press at the toolbar shows a screen, or closes the panel that shows it', async () => {
  const { container } = await render(<Told />);
  const steps: [act: () => void, then: string][] = [
    [() => openDetail({ kind: 'activity', id: 'a' }), 'open home activity -'],
    [() => togglePanelScreen('activities'), 'open activities - -'],
    [() => togglePanelScreen('activities'), 'closing activities - -'],
    [() => togglePanelScreen('notifications'), 'opening activities notifications -'],
    [() => togglePanelScreen('notifications'), 'closing activities notifications -'],
    [finishPanelClose, 'closed activities - -'],
    [() => toggleTimersScreen('rift'), 'opening activities timers rift'],
    [() => toggleTimersScreen('field-bosses'), 'opening activities timers -'],
    [() => toggleTimersScreen('shugo'), 'opening activities timers shugo'],
    [() => toggleTimersScreen('shugo'), 'closing activities timers shugo'],
    [() => openTradeBoard('offer'), 'opening market - -'],
  ];
  for (const [act, then] of steps) {
    act();
    await vi.waitFor(() => expect(container.textContent).toBe(then));
  }
  expect(incomingTradeCode.current()).toBe('offer');
});

test('an activity is answered and left again without the mouse', async () => {
  const { around, fail } = openPageBackend();
  await render(around(<Panel />));
  await expect.element(panel).toHaveFocus();
  await expect.element(tab('Home')).toHaveAttribute('aria-current', 'page');
  await expect.element(tab('Activities, 2 to answer')).toBeVisible();

  const siege = panel.getByRole('button', { name: /Abyssal Forge: Ludra/ }).first();
  await expect.element(siege).toBeVisible();
  const answer = panel.getByRole('button', { name: 'Maybe' }).first().element() as HTMLElement;
  expect(answer.offsetHeight).toBe(24);
  siege.element().focus();
  await userEvent.keyboard('{Enter}');
  const answers = panel.getByRole('region', { name: 'Your response' });
  const recover = fail('activities/lifecycle:updateActivityResponse');
  await answers.getByRole('button', { name: 'Maybe' }).click();
  await expect.element(panel.getByRole('alert')).toBeVisible();
  expect(bridge.recordFeatureUse).not.toHaveBeenCalled();
  recover();
  await answers.getByRole('button', { name: 'Sign up' }).click();
  await expect.element(tab('Activities, 1 to answer')).toBeVisible();
  expect(bridge.recordFeatureUse).toHaveBeenCalledExactlyOnceWith({
    feature: 'overlay_panel',
    action: 'activity_responded',
  });

  await userEvent.keyboard('{Escape}');
  await expect.element(panel.getByText('Needs attention')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(panel).not.toBeInTheDocument();
  expect(bridge.setPanelOpen).toHaveBeenLastCalledWith(false);
});

test('an activity of which a notification told opens, however far ahead, until it is over', async () => {
  const { around, table } = openPageBackend();
  await render(around(<Panel />));
  const raids = table(activities);
  const last = raids
    .where({ guildId: 'lanterns' })
    .sort((one, other) => other.scheduledAt - one.scheduledAt)[0]!;
  openDetail({ kind: 'activity', id: last.id });
  await expect.element(panel.getByRole('article', { name: last.name })).toBeVisible();
  raids.update(last.id, { scheduledAt: 1 });
  await expect.element(panel.getByText(/^This activity is over/)).toBeVisible();
});

test('a notification of loot in another character’s guild leads to the list', async () => {
  const { around } = openPageBackend();
  await render(around(<Panel />));
  togglePanelScreen('notifications');
  await panel
    .getByRole('button', { name: /A loot roll is open.*Mirawen/ })
    .first()
    .click();
  await expect.element(panel.getByRole('button', { name: /Ring of Borrowed Hours/ })).toBeVisible();
});

test('open loot is left behind with its guild', async () => {
  const { around, table } = openPageBackend();
  await render(around(<Panel />));
  await tab('Loot').click();
  await panel.getByRole('button', { name: /Ring of Borrowed Hours/ }).click();
  await expect.element(panel.getByRole('button', { name: 'Roll now' })).toBeVisible();
  table(accounts).update('mira', { followedCharacterId: 'wow0' });
  await expect.element(panel.getByRole('button', { name: /Lanternkeeper Blade/ })).toBeVisible();
});

test('the tabs are those of the game that runs', async () => {
  const { around, table } = openPageBackend();
  await render(around(<Panel />));
  await tab('Today').click();
  const chooser = panel.getByRole('button', { name: /^Allowances shown/ });
  await chooser.click();
  await expect.element(page.getByRole('list', { name: 'Allowances on the board' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect
    .element(page.getByRole('list', { name: 'Allowances on the board' }))
    .not.toBeInTheDocument();
  expect(panelPhase.current()).toBe('open');

  overlayStatus.set(WARCRAFT);
  await expect.element(tab('Today')).not.toBeInTheDocument();
  await expect.element(panel.getByText('Needs attention')).toBeVisible();
  await tab('Trade board').click();
  await expect.element(panel.getByText('No trade board yet')).toBeVisible();
  table(accounts).update('mira', { followedCharacterId: 'wow0' });
  await panel.getByRole('button', { name: 'New offer' }).click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(panelPhase.current()).toBe('open');

  await tab('Home').click();
  overlayStatus.set(SHOWN_STATUS);
  await expect.element(tab('Today')).toBeVisible();
  await expect.element(tab('Trade board')).not.toBeInTheDocument();
});

test('without a character or an answer, it says so', async () => {
  const { around } = openPageBackend('newcomer');
  const view = await render(around(<Panel userId={null} />));
  await expect.element(panel).toHaveTextContent('Connecting to Brevane…');
  await view.rerender(around(<Panel userId="newcomer" />));
  await expect.element(panel).toHaveTextContent('No character yet');
  await view.unmount();

  const { around: aroundFailing, fail } = openPageBackend();
  const recover = fail('playerDashboard:guildActivitiesAt');
  await render(aroundFailing(<Panel />));
  await expect.element(panel).toHaveTextContent("Couldn't load your dashboard.");
  recover();
  await expect.element(panel.getByText('Needs attention')).toBeVisible();
});

test('today is about one character, and what its server shares', async () => {
  const { around, fail, table } = openPageBackend();
  const recover = fail('aion2Allowances/board:mine');
  const { container } = await render(around(<TodayScreen />));
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent('Today couldn’t load. Try again in a moment.');
  recover();
  await expect
    .element(page.getByText(/^Daily reset .* · Weekly .* · Last character read$/))
    .toBeVisible();
  expect(container.querySelectorAll('[data-allowance-character]')).toHaveLength(1);
  await expect.element(page.getByRole('region', { name: / · shared$/ })).toBeInTheDocument();

  for (const { id } of table(allowanceCharacters).where({})) table(allowanceCharacters).remove(id);
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent('Start capture and enter the world in AION 2.');
});
