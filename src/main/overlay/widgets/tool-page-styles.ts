/*
 * Builds the style sheets that let a web page blend into the overlay. One is fixed and holds the
 * theme variables and layout resets; the other is made for each opacity, so a new opacity can
 * replace the small sheet while the large one stays.
 */
import { OVERLAY_PANEL_SURFACE, OVERLAY_THEME_CSS, white } from '@/shared/overlay/overlay-theme';

const COLORS = {
  '--bv-app-bg': 'transparent',
  '--bv-app-table': 'transparent',
  '--bv-app-surface': 'transparent',
  '--color-card': 'transparent',
  '--bv-app-control': white(8),
  '--bv-app-control-hover': white(12),
  '--color-control': white(8),
  '--color-control-hover': white(12),
  '--color-raised': white(8),
  '--color-active': white(15),
  '--color-border': white(10),
  '--color-input': white(10),
  '--bv-app-bg-deep': OVERLAY_PANEL_SURFACE,
  '--color-popover': OVERLAY_PANEL_SURFACE,
  '--color-warning-foreground': 'var(--bv-overlay-surface)',
  '--color-success-foreground': 'var(--bv-overlay-surface)',
  '--color-info-foreground': 'var(--bv-overlay-surface)',
};

/**
 * Important, so that these values win over the page's own ordinary declarations of the same
 * variables.
 */
const colors = Object.entries(COLORS).map(([name, value]) => `  ${name}: ${value} !important;`);

/** Makes a page of the web app look like a part of the overlay. */
export const TOOL_PAGE_CSS = `${OVERLAY_THEME_CSS}
:root {
${colors.join('\n')}
}

[data-site-chrome] {
  display: none !important;
}

html,
body,
#root {
  background: transparent !important;
}

#main-content {
  margin: 0 !important;
  border-radius: 0 !important;
}
`;

/**
 * Takes a percentage, so 55 becomes 0.55; the range isn't checked here.
 */
export function toolOpacityCss(percent: number): string {
  return `html, body { background: transparent !important; }
body { opacity: ${percent / 100} !important; }`;
}
