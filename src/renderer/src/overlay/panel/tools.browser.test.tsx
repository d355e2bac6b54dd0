import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CLOSED_TOOLS_STATUS, type ToolsHost, type ToolsStatus } from '@/shared/overlay/overlay';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../../tests/support/overlay-bridge';
import '../overlay.css';
import { overlayStatus } from '../../hud/overlay-state';
import { ToolWindow } from './tool-window';
import { ToolsPane } from './tools-pane';

const { bridge, push } = openOverlayBridge();
const MAP = '/tools/aion-2/map?region=eu';
const OPEN: ToolsStatus = { ...CLOSED_TOOLS_STATUS, open: true, requestId: 1, path: MAP };
const HOST: ToolsHost = { opacity: 80, path: MAP, shown: true, contextAvailable: true };

beforeEach(async () => {
  await page.viewport(800, 600);
  vi.clearAllMocks();
  vi.mocked(bridge.toolsStatus).mockResolvedValue(OPEN);
  vi.mocked(bridge.getToolsHost).mockResolvedValue(HOST);
  vi.mocked(bridge.openTool).mockResolvedValue(true);
  vi.mocked(bridge.setToolsOpacity).mockResolvedValue(HOST);
});

test('a tool has its page laid over the window for as long as it can be shown', async () => {
  await render(<ToolWindow />);
  await expect.element(page.getByRole('heading')).toHaveTextContent('Map');
  const hide = page.getByRole('button', { name: 'Hide tool' });
  // The tool's page would lie over a tooltip of this one.
  await expect.element(hide).toHaveAttribute('title', 'Hide · reopen from Tools');
  await hide.click();
  expect(bridge.closeTool).toHaveBeenCalledOnce();
  await vi.waitFor(() => expect(bridge.showTools).toHaveBeenCalledOnce());
  expect(bridge.showTools).toHaveBeenCalledWith(MAP, { x: 1, y: 25, width: 372, height: 448 });

  push('onToolsHost', { ...HOST, contextAvailable: false });
  await expect.element(page.getByRole('region')).not.toBeInTheDocument();
  expect(bridge.hideTools).toHaveBeenCalledOnce();

  push('onToolsHost', HOST);
  push('onToolsState', { ...OPEN, failed: true });
  vi.mocked(bridge.openTool).mockResolvedValueOnce(false);
  await page.getByRole('button', { name: 'try again' }).click();
  expect(bridge.openTool).toHaveBeenCalledWith(MAP);
  await expect.element(page.getByRole('alert')).toBeVisible();
  push('onToolsState', { ...OPEN, requestId: 2 });
  await vi.waitFor(() => expect(bridge.showTools).toHaveBeenCalledTimes(2));
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('the pane opens tools, and the app’s own meter in place of the web’s', async () => {
  vi.mocked(bridge.getAion2Meter).mockResolvedValue({ available: true } as never);
  vi.mocked(bridge.showAion2Meter).mockResolvedValue({ enabled: false } as never);
  overlayStatus.set(SHOWN_STATUS);
  const view = await render(<ToolsPane runningGame="AION2" characterGameSlug="wow-forever" />);
  expect(bridge.setToolsContext).toHaveBeenCalledWith('aion-2');
  await expect
    .element(page.getByRole('button', { name: 'Map' }))
    .toHaveAttribute('aria-pressed', 'true');
  await page.getByRole('button', { name: 'Crafting' }).click();
  expect(bridge.openTool).toHaveBeenLastCalledWith('/tools/aion-2/crafting');
  await page.getByRole('button', { name: 'DPS meter' }).click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Could not open your damage meter');
  expect(bridge.openTool).toHaveBeenCalledOnce();

  // The own meter has no game to show over.
  overlayStatus.set({ ...SHOWN_STATUS, runningGame: null, runningGameId: null });
  await view.rerender(<ToolsPane runningGame={null} characterGameSlug="aion-2" />);
  await page.getByRole('button', { name: 'DPS meter' }).click();
  expect(bridge.openTool).toHaveBeenLastCalledWith('/tools/aion-2/dps-meter');
});

test.each([
  ['World of Warcraft', 'aion-2', 'Overlay tools are not available for World of Warcraft.'],
  [null, 'unknown', "Overlay tools are not available for your character's game."],
  [null, null, 'Select an active character in Brevane to see its tools.'],
])('with %s running and a character of %s there are none', async (game, slug, text) => {
  await render(<ToolsPane runningGame={game} characterGameSlug={slug} />);
  await expect.element(page.getByRole('status')).toHaveTextContent(text);
});
