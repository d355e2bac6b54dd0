import {
  ClipboardList,
  Database,
  Gauge,
  Hammer,
  Layers,
  type LucideIcon,
  Map as MapIcon,
  Orbit,
  Sparkles,
  Trophy,
} from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { ToolsStatus } from '@/shared/overlay/overlay';
import {
  AION2_MAP_PATH,
  aion2MapToolPath,
  type OverlayTool,
  type ToolGame,
  type ToolKind,
  toolByPath,
  toolGameBySlug,
  toolGameNamed,
} from '@/shared/overlay/overlay-tools';
import { followStatus } from '../../aion2/meter/frames/use-aion2-meter';
import { useGameFeatures } from '../../hud/overlay-state';
import { currentTimerRegion } from '../../timers/event-timer-choices';
import { cn } from '../../ui/cn';
import { TextLink } from '../../ui/dense-controls';
import { Tip } from '../../ui/flat/tooltip';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import { LoadingSpinner } from '../../ui/raised/loading-spinner';
import { useToolsContext, useToolsStatus } from './use-tools';

const TOOL_ICONS: Record<ToolKind, LucideIcon> = {
  map: MapIcon,
  database: Database,
  crafting: Hammer,
  builder: Layers,
  planner: Orbit,
  meter: Gauge,
  ranking: Trophy,
  talents: Sparkles,
  reservations: ClipboardList,
};

interface ToolsPaneProps {
  runningGame: string | null;
  characterGameSlug: string | null;
}

/** The web app's tools for the game that is played, or else for the followed character's. */
export function ToolsPane({ runningGame, characterGameSlug }: ToolsPaneProps) {
  const game =
    runningGame === null ? toolGameBySlug(characterGameSlug) : toolGameNamed(runningGame);
  useToolsContext(game?.slug ?? null, runningGame);
  if (game) return <GameTools game={game} />;
  return (
    <p role="status" className="p-3 text-muted text-xs">
      {missingTools(runningGame, characterGameSlug)}
    </p>
  );
}

function missingTools(runningGame: string | null, characterGameSlug: string | null) {
  if (runningGame !== null) return `Overlay tools are not available for ${runningGame}.`;
  if (characterGameSlug !== null)
    return "Overlay tools are not available for your character's game.";
  return 'Select an active character in Brevane to see its tools.';
}

function useMeterAvailable() {
  const [available, setAvailable] = useState(false);
  useMountEffect(() => followStatus(window.bvOverlay, (meter) => setAvailable(meter.available)));
  return available;
}

function GameTools({ game }: { game: ToolGame }) {
  const { state, statusError } = useToolsStatus();
  const meterAvailable = useMeterAvailable();
  const [meterError, setMeterError] = useState(false);
  const [launchError, setLaunchError] = useState(false);
  // The app's own meter only shows over the game.
  const ownMeter = useGameFeatures().damageMeter;
  const isOwnMeter = ({ kind }: OverlayTool) => kind === 'meter' && ownMeter && meterAvailable;

  async function open(path: string) {
    const opened = await window.bvOverlay.openTool(path).catch(() => false);
    setLaunchError(!opened);
  }

  async function choose(tool: OverlayTool) {
    setMeterError(false);
    if (isOwnMeter(tool)) {
      const meter = await window.bvOverlay.showAion2Meter().catch(() => null);
      setMeterError(!meter?.enabled);
      return;
    }
    setLaunchError(false);
    const atRegion = tool.path === AION2_MAP_PATH;
    await open(atRegion ? aion2MapToolPath(currentTimerRegion()) : tool.path);
  }

  const openTool = state?.open && state.path !== null ? toolByPath(state.path) : null;
  const failedPath = state?.failed ? state.path : null;
  return (
    <>
      <nav
        aria-label={`${game.title} tools`}
        className="mask-r-from-[calc(100%-24px)] flex gap-0.5 overflow-x-auto p-1 pr-6 [scrollbar-width:none]"
        // Few mice scroll sideways.
        onWheel={({ currentTarget, deltaY }) => {
          currentTarget.scrollLeft += deltaY;
        }}
      >
        {game.tools.map((tool) => (
          <ToolButton
            key={tool.id}
            tool={tool}
            tip={isOwnMeter(tool) ? 'Show damage meter' : tool.label}
            status={openTool?.path === tool.path ? state : null}
            onPress={() => choose(tool)}
          />
        ))}
      </nav>
      {meterError && ownMeter && <Alert>Could not open your damage meter. Try again.</Alert>}
      {statusError && (
        <Alert>Could not check your open tool. Close and reopen Tools to try again.</Alert>
      )}
      {!statusError && failedPath?.split('/')[2] === game.slug && (
        <Alert>
          Could not load this tool. Check your connection and{' '}
          <Tip content="Retry tool">
            <TextLink onClick={() => open(failedPath)}>try again</TextLink>
          </Tip>
        </Alert>
      )}
      {launchError && <Alert>Could not open this tool. Try again.</Alert>}
    </>
  );
}

interface ToolButtonProps {
  tool: OverlayTool;
  tip: string;
  /** Null unless this tool is the open one. */
  status: ToolsStatus | null;
  onPress: () => void;
}

function ToolButton({ tool, tip, status, onPress }: ToolButtonProps) {
  const Icon = TOOL_ICONS[tool.kind];
  return (
    <Tip content={tip}>
      <button
        type="button"
        aria-pressed={status !== null}
        className={cn(
          'flex h-7 shrink-0 items-center gap-1.5 rounded-sm px-2 text-xs transition-colors',
          status
            ? 'bg-active font-medium text-foreground'
            : 'text-muted hover:bg-control-hover hover:text-foreground',
        )}
        onClick={onPress}
      >
        {status?.loading ? (
          <LoadingSpinner role="img" aria-label="Loading" className="size-3.5" />
        ) : (
          <Icon className="size-3.5" />
        )}
        {tool.label}
      </button>
    </Tip>
  );
}

function Alert({ children }: { children: ReactNode }) {
  return (
    <p role="alert" className="px-3 py-1.5 text-warning text-xs">
      {children}
    </p>
  );
}
