/** The colour behind everything that must stay readable over the game. */
export const OVERLAY_SOLID_SURFACE = 'var(--bv-overlay-surface, var(--color-card))';
/** The same, as transparent as the player wants it. */
export const OVERLAY_PANEL_SURFACE = 'var(--bv-overlay-panel)';

export function hudSurface(opacity: number): string {
  return `color-mix(in srgb, ${OVERLAY_SOLID_SURFACE} ${opacity}%, transparent)`;
}

/** How surfaces and lines lighten what lies below them. */
export const white = (percent: number) => `rgb(255 255 255 / ${percent}%)`;

/** Lets the game shine through the surfaces of every page that is shown over it. */
export const OVERLAY_THEME_CSS = `:root {
  --bv-overlay-surface: #1a1c23;
  --bv-overlay-panel: color-mix(in srgb, var(--bv-overlay-surface) 70%, transparent);
}

[data-hud-surface],
[data-overlay-dense] {
  --color-card: transparent;
  --color-background: transparent;
  --color-control: ${white(8)};
  --color-control-hover: ${white(12)};
  --color-raised: ${white(8)};
  --color-active: ${white(15)};
  --color-input: ${white(10)};
  --color-border: ${white(10)};
}
`;
