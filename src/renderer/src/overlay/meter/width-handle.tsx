import { HUD_WIDTH } from '../../hud/use-hud-appearance';
import { useHudWidthResize } from '../../hud/use-hud-resize';

const WIDTH_STEP = 20;

interface WidthHandleProps {
  label: string;
  width: number;
  /** How much larger than its size the window is drawn. */
  scale: number;
  onResize: (width: number) => void;
}

/** The right edge of a meter. */
export function WidthHandle({ label, width, scale, onResize }: WidthHandleProps) {
  const { min, max } = HUD_WIDTH;
  const handlers = useHudWidthResize({
    width,
    min,
    max,
    step: WIDTH_STEP,
    scale,
    resize: onResize,
  });
  return (
    // biome-ignore lint/a11y/useSemanticElements: a line can't be dragged
    <div
      {...handlers}
      role="separator"
      aria-label={label}
      aria-description="Drag, or use the arrow keys, to change the width"
      aria-orientation="vertical"
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={width}
      tabIndex={0}
      data-no-drag=""
      className="absolute inset-y-0 right-0 w-1.5 cursor-ew-resize touch-none hover:bg-white/10 focus-visible:-outline-offset-2"
    />
  );
}
