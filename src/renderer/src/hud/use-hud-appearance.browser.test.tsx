import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { OVERLAY_APPEARANCE_KEY } from '@/shared/overlay/overlay-appearance';
import { retireSolidBackgrounds } from './retire-solid-backgrounds';
import { useFarmingPreferences } from './use-farming-preferences';
import {
  DEFAULT_HUD_APPEARANCE,
  expandToolbar,
  FARMING_APPEARANCE_KEY,
  METER_APPEARANCE_KEY,
  TOOLBAR_APPEARANCE_KEY,
  useHudAppearance,
} from './use-hud-appearance';

const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? 'null');

beforeEach(() => localStorage.clear());

/** As the page of another window does it. */
function storeElsewhere(key: string, value: unknown) {
  localStorage.setItem(key, typeof value === 'string' ? value : JSON.stringify(value));
  window.dispatchEvent(new StorageEvent('storage', { key }));
}

function Appearance({ storageKey }: { storageKey: string }) {
  const { appearance, changeAppearance } = useHudAppearance(storageKey);
  return (
    <button type="button" onClick={() => changeAppearance({ opacity: 50 })}>
      {JSON.stringify(appearance)}
    </button>
  );
}

test.each([
  ['not JSON', {}],
  [[], {}],
  [
    { width: 600, opacity: -3, titleOpacity: 40 },
    { width: 480, opacity: 0, titleOpacity: 40 },
  ],
  [{ width: '400', titleOpacity: 'none', meterDock: 'left' }, {}],
  [{ bars: 100 }, { barOpacity: 28 }],
  [{ bars: 50 }, { barOpacity: 20 }],
  [{ barOpacity: 'half', bars: 100 }, {}],
  [
    { meterDock: 'docked', collapsed: true, other: 1 },
    { meterDock: 'docked', collapsed: true },
  ],
])('reads %j', async (saved, appearance) => {
  await render(<Appearance storageKey="test:appearance" />);
  storeElsewhere('test:appearance', saved);
  await expect
    .element(page.getByRole('button'))
    .toHaveTextContent(JSON.stringify({ ...DEFAULT_HUD_APPEARANCE, ...appearance }));
});

test('windows that change different fields of one record keep each other’s', async () => {
  await render(<Appearance storageKey={TOOLBAR_APPEARANCE_KEY} />);
  // Its event is still on the way.
  localStorage.setItem(TOOLBAR_APPEARANCE_KEY, JSON.stringify({ collapsed: true }));
  await page.getByRole('button').click();
  expect(stored(TOOLBAR_APPEARANCE_KEY)).toMatchObject({ opacity: 50, collapsed: true });
  expandToolbar();
  expect(stored(TOOLBAR_APPEARANCE_KEY)).toMatchObject({ opacity: 50, collapsed: false });
});

function Farming() {
  return <output>{JSON.stringify(useFarmingPreferences().preferences)}</output>;
}

test('farming preferences take what can be used', async () => {
  await render(<Farming />);
  storeElsewhere('bv-overlay:farming-preferences', {
    fadedOpacity: 33,
    autoHideSeconds: 15,
    afterLoot: 'fade',
    compact: 1,
    hoverToShow: true,
  });
  await expect.element(page.getByRole('status')).toHaveTextContent(
    JSON.stringify({
      afterLoot: 'fade',
      autoHideSeconds: 0,
      fadedOpacity: 35,
      hoverToShow: true,
      compact: false,
      positionLocked: false,
    }),
  );
});

test('solid backgrounds become the windows’ own, once', () => {
  localStorage.setItem(OVERLAY_APPEARANCE_KEY, '{"solidBackgrounds":true,"boldText":true}');
  localStorage.setItem(METER_APPEARANCE_KEY, '{"width":400,"opacity":20,"titleOpacity":10}');
  localStorage.setItem(TOOLBAR_APPEARANCE_KEY, 'damaged');
  retireSolidBackgrounds();
  const solid = { opacity: 100, titleOpacity: null };
  expect(stored(METER_APPEARANCE_KEY)).toEqual({ width: 400, ...solid });
  expect(stored(TOOLBAR_APPEARANCE_KEY)).toEqual(solid);
  expect(stored(FARMING_APPEARANCE_KEY)).toEqual(solid);
  expect(stored(OVERLAY_APPEARANCE_KEY)).toMatchObject({ panelBackground: 100, boldText: true });

  localStorage.setItem(METER_APPEARANCE_KEY, '{"opacity":20}');
  retireSolidBackgrounds();
  expect(stored(METER_APPEARANCE_KEY)).toEqual({ opacity: 20 });
});
