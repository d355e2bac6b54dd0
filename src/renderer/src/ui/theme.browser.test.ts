import { beforeAll, expect, test } from 'vitest';
import theme from './theme.css?raw';

const canvas = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;

beforeAll(() => {
  const style = document.createElement('style');
  style.textContent = theme.replace('@theme', ':root');
  document.head.append(style);
});

/** The colour that shows when these are painted over one another. */
function painted(...colors: string[]) {
  const probe = document.createElement('i');
  document.body.append(probe);
  for (const color of colors) {
    const [role, percent = '100'] = color.split('/');
    probe.style.color = `color-mix(in srgb, var(--color-${role}) ${percent}%, transparent)`;
    canvas.fillStyle = getComputedStyle(probe).color;
    canvas.fillRect(0, 0, 1, 1);
  }
  probe.remove();
  return canvas.getImageData(0, 0, 1, 1).data;
}

function luminance([red = 0, green = 0, blue = 0]: Uint8ClampedArray) {
  const [r = 0, g = 0, b = 0] = [red, green, blue]
    .map((channel) => channel / 255)
    .map((part) => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4));
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

function contrast(text: string, ...surfaces: string[]) {
  const [dark = 0, light = 0] = [painted(...surfaces), painted(...surfaces, text)]
    .map(luminance)
    .sort((a, b) => a - b);
  return (light + 0.05) / (dark + 0.05);
}

const SURFACES = ['deep', 'background', 'card', 'control', 'raised', 'popover'];
const TEXTS = ['foreground', 'muted-foreground', 'faint', 'accent-foreground'];
const TONES = ['success', 'warning', 'destructive', 'info'];

test('every text is readable on what it stands on', () => {
  const pairs = [
    ...SURFACES.flatMap((surface) => [...TEXTS, ...TONES].map((text) => [text, surface])),
    ...['control-hover', 'active', 'secondary'].map((surface) => ['muted-foreground', surface]),
    ['faint', 'active'],
    ['primary-foreground', 'primary'],
    ['primary-foreground', 'primary-hover'],
    ['white', 'destructive-solid'],
    ['white', 'discord'],
    ['white', 'discord-hover'],
    ['accent-foreground', 'accent'],
    ...TONES.map((tone) => [`${tone}-foreground`, tone]),
    ...TONES.map((tone) => [tone, 'card', `${tone}/15`]),
    // Badges also stand on the selected row of a list.
    ...TONES.map((tone) => [`${tone}-text`, 'card', 'white/15', `${tone}/15`]),
    ...[...TEXTS, ...TONES].map((text) => [text, 'card', 'muted']),
    ['destructive', 'card', 'destructive/25'],
    ['destructive-text', 'popover', 'destructive/30'],
  ] as [text: string, ...surfaces: string[]][];
  expect(pairs.filter((pair) => contrast(...pair) < 4.5)).toEqual([]);
});

test('the focus ring stands out from every surface', () => {
  expect(SURFACES.filter((surface) => contrast('ring', surface) < 3)).toEqual([]);
});
