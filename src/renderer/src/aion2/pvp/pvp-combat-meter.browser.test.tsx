import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../overlay/overlay.css';
import type { PvpSession } from '@/shared/readings/aion2-pvp';
import { EMPTY_PVP_STATUS, type PvpStatus } from '@/shared/readings/aion2-pvp-status';
import { openOverlayBridge } from '../../../../../tests/support/overlay-bridge';
import { pvpPlayer } from '../../../../../tests/support/pvp-player';
import { TooltipProvider } from '../../ui/flat/tooltip';
import { PvpCombatMeter } from './pvp-combat-meter';

const MEASURE_KEY = 'bv-overlay:pvp-meter-measure';

const { bridge } = openOverlayBridge({ commandAion2Pvp: vi.fn(async () => EMPTY_PVP_STATUS) });

const context: PvpStatus['context'] = {
  mapId: 20,
  mapReadAt: 0,
  artifacts: [],
  occupations: [],
  artifactsReadAt: null,
  readAt: 0,
};

const current = { id: 'one', startedAt: Date.now() - 65_000 } as PvpSession;

const meter = (status: Partial<PvpStatus>) => (
  <TooltipProvider>
    <div data-hover-group="meter" style={{ width: 320 }}>
      <PvpCombatMeter status={{ ...EMPTY_PVP_STATUS, context, ...status }} barOpacity={70} />
    </div>
  </TooltipProvider>
);

const region = page.getByRole('region', { name: 'PvP meter' });
const button = (name: string | RegExp) => page.getByRole('button', { name });

test('ranks by the chosen measure, which all windows share', async () => {
  const participants = [
    pvpPlayer('Miravel', { relation: 'own', sent: 1000 }),
    pvpPlayer('Elo', { sent: 3000 }),
    pvpPlayer('Varkesh', { relation: 'other', sent: 500, incomingToYou: 200 }),
  ];
  const combat = { startedAt: Date.now(), participants, truncated: true };
  await render(meter({ current, combat }));
  const ranking = page.getByRole('list', { name: 'Party by amount dealt' });
  await expect.element(ranking).toHaveTextContent(/Elo.*3k.*Miravel.*1k/);
  await expect.element(region).toHaveTextContent(/Chaotic Lower Reshanta.*[12]:\d\d.*Party 4k/);

  localStorage.setItem(MEASURE_KEY, 'incoming');
  window.dispatchEvent(new StorageEvent('storage', { key: MEASURE_KEY }));
  await expect.element(ranking).not.toBeInTheDocument();
  await expect.element(region).toHaveTextContent(/Varkesh.*Party 500 · You 200/);
  await button(/Varkesh/).click();
  expect(bridge.showFights).toHaveBeenCalledWith({ tab: 'pvp' });
});

test('a failed start is forgotten once another session has been saved', async () => {
  const { rerender } = await render(meter({}));
  await button('Start').click();
  await expect.element(region).toHaveTextContent(/Couldn't start a session yet/);
  await rerender(meter({ history: [current] }));
  await expect.element(region).toHaveTextContent(/No session running/);
});
