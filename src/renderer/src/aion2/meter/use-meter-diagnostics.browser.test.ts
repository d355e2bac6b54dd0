import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { openOverlayBridge } from '../../../../../tests/support/overlay-bridge';
import { useMeterDiagnostics } from './use-meter-diagnostics';

const reading = {
  meterScope: 'segment' as const,
  shown: true,
  ownDamage: 0,
  ownDps: null,
  ownElapsedMs: 0,
  partyDamage: null,
  partyDps: null,
  partyElapsedMs: 0,
};

test('figures are reported now and then, another range or visibility at once', async () => {
  const { bridge } = openOverlayBridge();
  let time = 1000;
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => time);
  const report = vi.mocked(bridge.reportMeterReading);
  const { rerender } = await renderHook(
    ({ hosted, ...change }: { hosted?: boolean } & Partial<typeof reading> = {}) =>
      useMeterDiagnostics(hosted ?? true, { ...reading, ...change }),
  );
  expect(report).toHaveBeenCalledTimes(1);
  const steps = [
    [5999, { ownDamage: 1 }, 1],
    [6000, { ownDamage: 2 }, 2],
    [6100, { ownDamage: 2, shown: false }, 3],
    [6200, { ownDamage: 2 }, 4],
    [20_000, { ownDamage: 3, hosted: false }, 4],
  ] as const;
  for (const [at, change, reports] of steps) {
    time = at;
    await rerender(change);
    expect(report).toHaveBeenCalledTimes(reports);
  }
  clock.mockRestore();
});
