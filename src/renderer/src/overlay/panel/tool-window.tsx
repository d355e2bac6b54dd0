import { Eye } from 'lucide-react';
import { type CSSProperties, useRef } from 'react';
import type { ToolsStatus } from '@/shared/overlay/overlay';
import { toolByPath } from '@/shared/overlay/overlay-tools';
import { ChromeButton } from '../../hud/chrome-button';
import { storedPosition } from '../../hud/hud-geometry';
import { followOverlayStatus, knownViewport, widgetRect } from '../../hud/overlay-state';
import { OverlayWindow } from '../../hud/overlay-window';
import {
  followPointerPresence,
  reportPointerEvents,
  reportPointerSeen,
} from '../../hud/pointer-signals';
import { useOverlayScale } from '../../hud/use-overlay-appearance';
import type { PlacementMemory } from '../../hud/window-placement';
import { TextLink } from '../../ui/dense-controls';
import { SystemTips, Tip } from '../../ui/flat/tooltip';
import { followSize } from '../../ui/hooks/follow-size';
import { together } from '../../ui/hooks/together';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import {
  type ToolsHostState,
  useToolsHost,
  useToolsSize,
  useToolsStatus,
  useToolsTextScale,
} from './use-tools';

const OPACITY = { min: 20, max: 100 };

const toolsPosition = storedPosition('bv-overlay:tools-position');

/** A page of the web app over the game, in a window of its own. */
export function ToolWindow() {
  useMountEffect(() =>
    together([
      followOverlayStatus(),
      followPointerPresence(),
      reportPointerEvents(),
      // Without it, the main process takes a resting pointer for one that has left.
      reportPointerSeen(),
    ]),
  );
  const { state } = useToolsStatus();
  const host = useToolsHost();
  useToolsTextScale(useOverlayScale('windows'));
  if (!state?.open || state.path === null || !host?.contextAvailable) return null;
  return (
    // The tool's own page lies over this one, and would over its tips.
    <SystemTips value={true}>
      <OpenTool status={state} path={state.path} host={host} />
    </SystemTips>
  );
}

interface OpenToolProps {
  status: ToolsStatus;
  path: string;
  host: ToolsHostState;
}

function OpenTool({ status, path, host }: OpenToolProps) {
  const { requestId, failed } = status;
  const { size, min, resize } = useToolsSize();
  const placementMemory: PlacementMemory = {
    position: toolsPosition,
    useSize: () => size,
    minSize: () => min,
    resize: (_display, next) => resize(next),
  };

  return (
    <OverlayWindow
      widget="tools"
      hud
      label="Brevane tool window"
      title={toolByPath(path)?.label ?? 'Tool'}
      actions={<ToolOpacityControls host={host} />}
      placementMemory={placementMemory}
      onClose={window.bvOverlay.closeTool}
    >
      {failed ? <LoadFailure path={path} /> : <ToolHost key={`${requestId} ${path}`} path={path} />}
    </OverlayWindow>
  );
}

/** Stays for as long as the tool is said to have failed, also when it can't be tried again. */
function LoadFailure({ path }: { path: string }) {
  const retry = () => void window.bvOverlay.openTool(path).catch(() => {});
  return (
    <p
      role="alert"
      data-hud-surface=""
      className="bg-(--bv-overlay-panel) p-3 text-warning text-xs"
    >
      Could not load this tool. Check your connection and{' '}
      <Tip content="Retry tool">
        <TextLink onClick={retry}>try again</TextLink>
      </Tip>
      .
    </p>
  );
}

/** The room for the tool's own page, which the main process lays over this one. */
export function ToolHost({ path }: { path: string }) {
  const box = useRef<HTMLDivElement>(null);

  useMountEffect(() => {
    const element = box.current;
    if (!element) return;
    const { showTools, placeTools, hideTools } = window.bvOverlay;
    let shown = false;
    let frame: number | undefined;

    const measure = () => {
      const { left: x, top: y, width, height } = element.getBoundingClientRect();
      if (width <= 0 || height <= 0) return;
      if (shown) placeTools({ x, y, width, height });
      else showTools(path, { x, y, width, height });
      shown = true;
    };
    const measureSoon = () => {
      frame ??= requestAnimationFrame(() => {
        frame = undefined;
        measure();
      });
    };

    measure();
    return together([
      followSize(element, measure),
      widgetRect.subscribe(measureSoon),
      knownViewport.subscribe(measureSoon),
      () => frame !== undefined && cancelAnimationFrame(frame),
      hideTools,
    ]);
  });

  // The window's edges must stay free to be dragged.
  return <div ref={box} className="mr-1.5 mb-1.5 min-h-0 flex-1" />;
}

export function ToolOpacityControls({ host }: { host: ToolsHostState }) {
  const setOpacity = (percent: number) => {
    window.bvOverlay.setToolsOpacity(percent).catch(() => {});
  };
  const filled = ((host.opacity - OPACITY.min) / (OPACITY.max - OPACITY.min)) * 100;
  return (
    <div data-no-drag="" className="flex items-center gap-1 text-2xs text-muted">
      <Tip content="Fades the whole tool page; these controls stay visible" side="bottom">
        <input
          type="range"
          aria-label="Tool opacity"
          {...OPACITY}
          step={1}
          value={host.opacity}
          className="hud-range w-20 focus-visible:-outline-offset-2"
          style={{ '--hud-range-fill': `${filled}%` } as CSSProperties}
          onChange={({ target }) => setOpacity(target.valueAsNumber)}
        />
      </Tip>
      <span className="w-8 text-right">{host.opacity}%</span>
      <ChromeButton
        label="Restore tool visibility"
        tip="Restore 100% opacity"
        side="bottom"
        onClick={() => setOpacity(OPACITY.max)}
      >
        <Eye />
      </ChromeButton>
    </div>
  );
}
