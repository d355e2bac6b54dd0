import { useRef } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import { DEFAULT_OVERLAY_SETTINGS } from '@/shared/overlay/overlay';
import '../../ui/ui.css';
import { Dialog } from '../../ui/flat/dialog';
import { useAppTour } from './use-app-tour';
import { WorkspaceTour } from './workspace-tour';

const overlayStatus = { panelToggleCommand: null, settings: DEFAULT_OVERLAY_SETTINGS };
const bridge = {
  platform: 'win32',
  getOverlayStatus: async () => overlayStatus,
  onOverlayStatus: vi.fn((_listener: (status: object) => void) => () => {}),
  recordFeatureUse: vi.fn(),
};

window.bvVantor = bridge as unknown as VantorBridge;

beforeEach(() => {
  localStorage.clear();
  bridge.recordFeatureUse.mockClear();
});

interface WorkspaceProps {
  userId?: string | null;
  idle?: boolean;
  gameSlug?: string;
  places?: string[];
  width?: number;
  dialog?: boolean;
}

function Workspace({
  userId = 'ada',
  idle = false,
  gameSlug = 'aion-2',
  places = ['home', 'activities', 'account'],
  width = 900,
  dialog = false,
}: WorkspaceProps) {
  const workspace = useRef<HTMLDivElement>(null);
  const tour = useAppTour(userId, idle);
  return (
    <div ref={workspace} className="relative h-150" style={{ width }}>
      <div className="flex w-10 flex-col gap-2">
        {places.map((place) => (
          <button key={place} type="button" data-tour={place} className="size-10 rounded-full">
            {place}
          </button>
        ))}
        <span data-tour="loot" />
      </div>
      <button type="button" onClick={tour.startTour}>
        Take the tour
      </button>
      <WorkspaceTour tour={tour} workspace={workspace} loaded gameSlug={gameSlug} />
      {dialog && <Dialog title="Notes" />}
    </div>
  );
}

const card = page.getByRole('dialog');
const start = page.getByRole('button', { name: 'Take the tour' });
const actions = () => bridge.recordFeatureUse.mock.calls.map(([use]) => use.action);

test('leads through the places that are there, by keyboard alone', async () => {
  await render(<Workspace />);
  await start.click();
  await expect.element(card).toHaveFocus();
  await expect.element(card).toHaveAccessibleName('Home');
  await expect.element(card).toHaveTextContent('1 of 4');

  await userEvent.keyboard('{ArrowLeft}{ArrowRight}{Enter}');
  await expect.element(card).toHaveAccessibleName('Settings');

  // From the card itself, the focus goes around its buttons.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(page.getByRole('button', { name: 'Next' })).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('button', { name: 'Skip tour' })).toHaveFocus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(card).toHaveAccessibleName('Activities');

  await userEvent.keyboard('{ArrowRight}{ArrowRight}');
  await expect.element(card).toHaveAccessibleName('Your in-game overlay and damage HUD');
  await expect.element(card).toHaveTextContent('Overlay panelCtrl Shift G');
  await expect.element(card).toHaveTextContent('Damage HUDCtrl D');
  await expect.element(card).toHaveTextContent('Show or hide BrevaneCtrl Shift H');
  const change = bridge.onOverlayStatus.mock.lastCall?.[0];
  change?.({ ...overlayStatus, panelToggleCommand: 'brevane --toggle-overlay' });
  await expect.element(card).not.toHaveTextContent('Ctrl');
  await page.getByRole('button', { name: 'Done' }).click();
  await expect.element(card).not.toBeInTheDocument();
  await expect.element(start).toHaveFocus();
  expect(actions()).toEqual(['tour_started', 'tour_completed']);
});

test('nothing under the tour can be pressed', async () => {
  await render(<Workspace gameSlug="wow-forever" width={1200} />);
  await start.click();
  const { x, y } = start.element().getBoundingClientRect();
  const covering = document.elementFromPoint(x + 5, y + 5)!;
  expect(start.element().contains(covering)).toBe(false);
  await userEvent.click(covering, { position: { x: 800, y: 500 } });
  await expect.element(card).toHaveFocus();

  await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowRight}');
  await expect.element(card).toHaveAccessibleName('Your in-game overlay');
  await expect.element(card).not.toHaveTextContent('Damage HUD');
});

test('follows the workspace as it changes', async () => {
  const { rerender } = await render(<Workspace />);
  await start.click();
  await userEvent.keyboard('{ArrowRight}{ArrowRight}');
  await expect.element(card).toHaveTextContent('3 of 4');
  await rerender(<Workspace places={['home']} width={300} />);
  await expect.element(card).toHaveTextContent('2 of 2');
  expect(card.element().getBoundingClientRect().width).toBe(276);
});

test('shows by itself once for each account, but never over a game or a dialog', async () => {
  const { rerender } = await render(<Workspace key="ada" idle />);
  await expect.element(card).toHaveTextContent('1 of 4');
  await userEvent.keyboard('{ArrowRight}');
  await rerender(<Workspace key="ada" />);
  await expect.element(card).not.toBeInTheDocument();
  await rerender(<Workspace key="ada" idle />);
  await expect.element(card).toHaveTextContent('1 of 4');

  await rerender(<Workspace key="ada" idle dialog />);
  await expect.element(card).toHaveAccessibleName('Notes');
  await rerender(<Workspace key="ada" idle />);
  await expect.element(card).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(card).not.toBeInTheDocument();
  expect(actions()).toEqual(['tour_started', 'tour_skipped']);

  await rerender(<Workspace key="ben" userId="ben" idle />);
  await expect.element(card).toBeVisible();
  expect(localStorage.getItem('bv-vantor:tour:v1:ada')).toBe('done');
  expect(localStorage.getItem('bv-vantor:tour:v1:ben')).toBeNull();
});
