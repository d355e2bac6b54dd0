import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { CaptureInstallState, CaptureState, MeterSetup } from '@/shared/capture/meter-setup';
import { MeterSetupBlock } from './meter-setup-block';
import { followedSetup, RECHECK_MS, setupOf } from './meter-setup-store';

afterEach(() => void vi.useRealTimers());

function computer(setup: Partial<MeterSetup>) {
  const pushes = {
    setup: (_setup: MeterSetup) => {},
    install: (_install: CaptureInstallState) => {},
  };
  const state: MeterSetup = {
    access: 'npcap',
    supported: true,
    tracking: true,
    npcap: 'missing',
    ...setup,
  };
  const bridge = {
    getMeterSetup: vi.fn(async () => state),
    onMeterSetup(listener: (setup: MeterSetup) => void) {
      pushes.setup = listener;
      return () => {};
    },
    getNpcapInstall: vi.fn(async (): Promise<CaptureInstallState> => ({ phase: 'idle' })),
    onNpcapInstall(listener: (install: CaptureInstallState) => void) {
      pushes.install = listener;
      return () => {};
    },
    installNpcap: vi.fn(async (): Promise<CaptureInstallState> => ({ phase: 'idle' })),
    restartAsAdministrator: vi.fn(
      async (): Promise<'started' | 'declined' | 'failed' | 'unsupported'> => 'declined',
    ),
    openNpcapDownload: vi.fn(async () => {}),
  };
  return { bridge, state, pushes };
}

test('looks again while a block is open, until the capture runs', async () => {
  vi.useFakeTimers();
  const { bridge, state, pushes } = computer({});
  const store = followedSetup(bridge);
  store.subscribe(() => {});
  const closers = [store.open(), store.open()];
  await vi.advanceTimersByTimeAsync(0);
  bridge.getMeterSetup.mockClear();
  await vi.advanceTimersByTimeAsync(RECHECK_MS * 3);
  expect(bridge.getMeterSetup).toHaveBeenCalledTimes(3);

  closers[0]?.();
  await vi.advanceTimersByTimeAsync(RECHECK_MS);
  expect(bridge.getMeterSetup).toHaveBeenCalledTimes(4);
  pushes.setup({ ...state, npcap: 'running' });
  await vi.advanceTimersByTimeAsync(RECHECK_MS * 3);
  expect(bridge.getMeterSetup).toHaveBeenCalledTimes(4);

  pushes.setup(state);
  closers[1]?.();
  await vi.advanceTimersByTimeAsync(RECHECK_MS * 3);
  expect(bridge.getMeterSetup).toHaveBeenCalledTimes(4);
});

test('a pushed install is not replaced by the answer that was asked for before', async () => {
  const { bridge, pushes } = computer({});
  const store = followedSetup(bridge);
  store.subscribe(() => {});
  pushes.install({ phase: 'verifying', version: '1.8' });
  await expect.poll(() => store.current().setup).not.toBe(null);
  expect(store.current().install).toEqual({ phase: 'verifying', version: '1.8' });
});

test.each<[MeterSetup['access'], CaptureState, string[]]>([
  ['npcap', 'running', []],
  ['npcap', 'missing', ['Install Npcap', 'Download it yourself']],
  ['npcap', 'admin-only', ['Restart as administrator', 'Reinstall Npcap', 'Download it yourself']],
  ['helper', 'unknown', ['Allow packet capture']],
  ['helper', 'blocked', ['Set up again']],
])('%s, %s: offers %j', async (access, npcap, names) => {
  await render(<MeterSetupBlock bridge={computer({ access, npcap }).bridge} look="app" />);
  await expect.element(page.getByRole('region')).toBeVisible();
  const buttons = page.getByRole('button').elements();
  expect(buttons.map((button) => button.textContent)).toEqual(names);
});

test('tells how an install goes, and lets it be started again', async () => {
  const { bridge, state, pushes } = computer({});
  await render(<MeterSetupBlock bridge={bridge} look="app" />);
  await page.getByRole('button', { name: 'Install Npcap' }).click();
  expect(bridge.installNpcap).toHaveBeenCalledOnce();
  pushes.install({ phase: 'downloading', percent: 42, version: '1.8' });
  await expect.element(page.getByText('Downloading Npcap · 42%')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Getting Npcap…' })).toBeDisabled();
  pushes.install({ phase: 'launched', version: '1.8' });
  await expect.element(page.getByRole('button', { name: 'Open installer again' })).toBeEnabled();
  pushes.install({ phase: 'failed', reason: 'download-failed' });
  await expect.element(page.getByRole('status')).toHaveTextContent(/did not finish/);
  await expect.element(page.getByRole('button', { name: 'Install Npcap' })).toBeEnabled();
  // The player has got it from its own site.
  pushes.setup({ ...state, npcap: 'running' });
  await expect.element(page.getByText(/did not finish/)).not.toBeInTheDocument();
});

test('a restart that is refused says so; one that starts keeps asking until the app quits', async () => {
  const { bridge } = computer({ npcap: 'admin-only' });
  await render(<MeterSetupBlock bridge={bridge} look="app" />);
  const restart = page.getByRole('button', { name: 'Restart as administrator' });
  await restart.click();
  await expect.element(page.getByText(/Windows permission was declined/)).toBeVisible();
  bridge.restartAsAdministrator.mockResolvedValue('started');
  await restart.click();
  await expect.element(page.getByText('Windows is asking for permission…')).toBeVisible();
  await expect.element(restart).toBeDisabled();
});

test('without tracking or without a capture there is nothing to set up', async () => {
  const off = await render(
    <MeterSetupBlock bridge={computer({ tracking: false }).bridge} look="app" />,
  );
  await expect.element(page.getByText(/so there is nothing to set up/)).toBeVisible();
  expect(page.getByRole('button').elements()).toEqual([]);
  await off.unmount();
  const { bridge } = computer({ supported: false });
  const { container } = await render(<MeterSetupBlock bridge={bridge} look="app" />);
  await expect.poll(() => setupOf(bridge).current().setup?.supported).toBe(false);
  expect(container.innerHTML).toBe('');
});
