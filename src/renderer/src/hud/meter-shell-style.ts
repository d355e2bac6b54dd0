import type { CSSProperties } from 'react';
import { type FlushEdges, flushOutline } from './hud-geometry';
import type { HudAppearance } from './use-hud-appearance';

type ShellStyle = CSSProperties & Record<`--bv-${string}`, string>;

/** Tells what lies on a surface how much of the game shines through. */
export function shellAlpha(opacity: number): ShellStyle {
  return { '--bv-shell-alpha': `${opacity / 100}` };
}

/** The look of a `bv-meter-shell`, which paints its surface and its edge by these values. */
export function meterShellStyle(
  { opacity, titleOpacity }: Pick<HudAppearance, 'opacity' | 'titleOpacity'>,
  edges: FlushEdges,
): ShellStyle {
  const outline = flushOutline(edges);
  const { borderTopLeftRadius, borderTopRightRadius } = outline;
  const { borderBottomLeftRadius, borderBottomRightRadius } = outline;
  return {
    borderTopLeftRadius,
    borderTopRightRadius,
    borderBottomLeftRadius,
    borderBottomRightRadius,
    ...shellAlpha(opacity),
    ...(titleOpacity !== null && {
      '--bv-title-alpha': `${titleOpacity / 100}`,
      '--bv-title-band': 'var(--bv-title-h, 0px)',
    }),
    '--bv-ring-top': `${outline.borderTopWidth}px`,
    '--bv-ring-right': `${outline.borderRightWidth}px`,
    '--bv-ring-bottom': `${outline.borderBottomWidth}px`,
    '--bv-ring-left': `${outline.borderLeftWidth}px`,
  };
}
