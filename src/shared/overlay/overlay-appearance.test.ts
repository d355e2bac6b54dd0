import { expect, test } from 'vitest';
import {
  DEFAULT_OVERLAY_APPEARANCE,
  savedOverlayAppearance,
  scaledSize,
  uniformSizes,
  unscaledRoom,
} from './overlay-appearance';

test.each([
  [
    { sizes: { meter: 97, toolbar: 97.5, alerts: 250, windows: 60 } },
    { sizes: { meter: 95, toolbar: 100, alerts: 200, windows: 80 } },
  ],
  [
    { textSize: 'large', sizes: { meter: 150, alerts: '90' } },
    { sizes: { ...uniformSizes(115), meter: 150 } },
  ],
  [{ strongContrast: true }, { brighterText: true, panelBackground: 100 }],
  [{ strongContrast: true, solidBackgrounds: false }, { brighterText: true }],
  [{ brighterText: false, strongContrast: true, solidBackgrounds: false }, {}],
  [{ panelBackground: 30, accent: 'Rose' }, { panelBackground: 50 }],
  [
    { panelBackground: 63.2, accent: 'rose' },
    { panelBackground: 63.2, accent: 'rose' },
  ],
  [[1], {}],
  [null, {}],
])('the stored appearance %j is read', (stored, expected) => {
  const appearance = savedOverlayAppearance(JSON.stringify(stored));
  expect(appearance).toEqual({ ...DEFAULT_OVERLAY_APPEARANCE, ...expected });
});

test('sizes survive being scaled and back', () => {
  expect(scaledSize({ width: 360, height: 10 }, 1.35)).toEqual({ width: 486, height: 14 });
  expect(unscaledRoom({ width: 792, height: -5 }, 1.1)).toEqual({ width: 720, height: 0 });
});
