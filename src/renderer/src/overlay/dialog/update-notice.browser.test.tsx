import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { OverlayBridge } from '@/bridge/api';
import type { UpdateState } from '@/shared/app-update';
import { UpdateChip } from './update-chip';
import { UpdateLine } from './update-line';

const pushes: { push?: (state: UpdateState) => void } = {};

const bridge = {
  // Answered after a push, which is then the newer state.
  getAppUpdateState: vi.fn(async (): Promise<UpdateState> => {
    pushes.push?.({ status: 'ready', version: '1.0.0' });
    return { status: 'checking' };
  }),
  onAppUpdateState(listener: (state: UpdateState) => void) {
    pushes.push = listener;
    return () => {};
  },
  confirmAppUpdate: vi.fn(async () => true),
  recordFeatureUse: vi.fn(),
};

window.bvOverlay = bridge as unknown as OverlayBridge;

let version = 0;

/** A new one each time: a version that was put off stays away. */
function pushUpdate() {
  version += 1;
  pushes.push?.({ status: 'ready', version: `2.${version}.0` });
  return `2.${version}.0`;
}

beforeEach(() => vi.clearAllMocks());

const chip = page.getByRole('button', { name: /^Update/ });
const restart = page.getByRole('button', { name: 'Restart' });

test('offers an update outside of fights alone', async () => {
  const { rerender } = await render(<UpdateChip inCombat={false} />);
  await expect.element(chip).toHaveAccessibleName('Update 1.0.0 ready');
  await rerender(<UpdateChip inCombat />);
  await expect.element(chip).not.toBeInTheDocument();
  await rerender(<UpdateChip inCombat={false} />);
  await expect.element(chip).toBeVisible();
});

test('a declined restart puts the version off in every view', async () => {
  await render(
    <>
      <UpdateChip inCombat={false} />
      <UpdateLine inCombat={false} />
    </>,
  );
  pushUpdate();
  let answer = (_agreed: boolean) => {};
  bridge.confirmAppUpdate.mockImplementationOnce(
    () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
  );
  await restart.click();
  await expect.element(restart).toBeDisabled();
  answer(false);
  await expect.element(restart).not.toBeInTheDocument();
  await expect.element(chip).not.toBeInTheDocument();
  expect(bridge.recordFeatureUse.mock.calls).toEqual([
    [{ feature: 'app_updates', action: 'prompt_dismissed' }],
  ]);

  pushUpdate();
  await page.getByRole('button', { name: 'Later' }).click();
  await expect.element(chip).not.toBeInTheDocument();
  expect(bridge.confirmAppUpdate).toHaveBeenCalledOnce();
});

test('a restart that fails can be tried again, and a newer version starts afresh', async () => {
  await render(<UpdateLine inCombat={false} />);
  const failed = page.getByText('Could not restart. Open Brevane to update.');
  pushUpdate();
  bridge.confirmAppUpdate.mockRejectedValueOnce(new Error('gone'));
  await restart.click();
  await expect.element(failed).toBeVisible();
  const newer = pushUpdate();
  await expect.element(page.getByRole('status')).toHaveTextContent(`Brevane ${newer} is ready.`);
  await restart.click();
  await expect.element(page.getByRole('button', { name: 'Restarting…' })).toBeDisabled();
  expect(bridge.recordFeatureUse).toHaveBeenCalledWith({
    feature: 'app_updates',
    action: 'prompt_restarted',
  });
});
