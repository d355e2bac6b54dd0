import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openOverlayBridge } from '../../../../tests/support/overlay-bridge';
import './overlay.css';
import { StartFailure } from './start-failure';

test('a window that can’t start shows all the same, and says so', async () => {
  const { bridge } = openOverlayBridge();
  const view = await render(<StartFailure name="meter" />);
  const placed = expect.objectContaining({ y: 40, height: expect.any(Number) });
  await vi.waitFor(() =>
    expect(bridge.placeWidget).toHaveBeenCalledWith({
      widget: 'meter',
      rect: placed,
      meterDocked: false,
    }),
  );
  await view.rerender(<StartFailure name="stage" />);
  await vi.waitFor(() => expect(bridge.setPresence).toHaveBeenCalledWith({ content: true }));
  await expect.element(page.getByRole('alert')).toHaveTextContent('Could not start the overlay.');
});
