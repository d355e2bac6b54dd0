import { History, PictureInPicture2, RefreshCw, RotateCw, Settings, X } from 'lucide-react';
import { type ReactNode, use } from 'react';
import { ChromeButton } from '../../../hud/chrome-button';
import { cn } from '../../../ui/cn';
import { Tip } from '../../../ui/flat/tooltip';
import { withKeys } from '../../../ui/hotkey-keys';
import { type ArmedCopy, ArmedIconButton } from '../../history/armed-icon-button';
import { HeaderFitContext } from './header-fit-context';

export interface RailOption<Value extends string> {
  value: Value;
  label: string;
  tip: string;
}

export type MeterRange = 'segment' | 'total';
export type MeterMeasure = 'damage' | 'healing';
export type PvpMeasure = 'sent' | 'incoming' | 'restoration';

export const RANGES: readonly RailOption<MeterRange>[] = [
  { value: 'segment', label: 'Segment', tip: 'Current or latest combat' },
  { value: 'total', label: 'Total', tip: 'All combats since reset, breaks excluded' },
];

export const MEASURES: readonly RailOption<MeterMeasure>[] = [
  { value: 'damage', label: 'DPS', tip: 'Rank by damage and DPS' },
  { value: 'healing', label: 'HPS', tip: 'Rank by healing and HPS, overheal included' },
];

export const PVP_MEASURES: readonly RailOption<PvpMeasure>[] = [
  {
    value: 'sent',
    label: 'Dealt',
    tip: 'Rank your party by what it dealt to players outside it. Can include healing or shields.',
  },
  {
    value: 'incoming',
    label: 'Taken',
    tip: 'Rank players outside your party by what your party took from them. Can include healing or shields, and they may not be enemies.',
  },
  {
    value: 'restoration',
    label: 'Healing',
    tip: 'Rank your party by healing and shields given, overheal included',
  },
];

const RAIL = 'flex h-5 shrink-0 items-stretch gap-px rounded-md bg-control p-px text-2xs';
const RAIL_BUTTON = 'flex items-center rounded-[5px] px-1.5 font-semibold transition-colors';
const CHOSEN = 'bg-white/15 text-foreground';

interface MeterRailProps<Value extends string> {
  label: string;
  options: readonly RailOption<Value>[];
  value: Value;
  onChange: (value: Value) => void;
}

/** A choice of few; where there is little room, one button that goes through all of them. */
export function MeterRail<Value extends string>({
  label,
  options,
  value,
  onChange,
}: MeterRailProps<Value>) {
  const narrow = use(HeaderFitContext) === 'narrow';
  const next =
    options[(options.findIndex((option) => option.value === value) + 1) % options.length];

  function button(option: RailOption<Value>) {
    const chosen = option.value === value;
    const target = narrow && next ? next : option;
    return (
      <Tip
        // The folded button stays the same one, so that it keeps the focus.
        key={narrow ? 'folded' : option.value}
        content={narrow ? `Switch to ${target.label}` : option.tip}
        side="bottom"
      >
        <button
          type="button"
          aria-label={narrow ? `${option.label}, switch to ${target.label}` : undefined}
          aria-pressed={narrow ? undefined : chosen}
          onClick={() => onChange(target.value)}
          className={cn(RAIL_BUTTON, chosen ? CHOSEN : 'text-muted hover:text-foreground')}
        >
          {option.label}
        </button>
      </Tip>
    );
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a form's look and meaning.
    <div role="group" aria-label={label} className={RAIL}>
      {options.filter((option) => !narrow || option.value === value).map(button)}
    </div>
  );
}

export function MeterRangeControl({
  scope,
  onScope,
}: {
  scope: MeterRange;
  onScope: (scope: MeterRange) => void;
}) {
  return <MeterRail label="Combat range" options={RANGES} value={scope} onChange={onScope} />;
}

export function MeterMeasureControl({
  measure,
  onMeasure,
  detached,
  onDetach,
}: {
  measure: MeterMeasure;
  onMeasure: (measure: MeterMeasure) => void;
  /** Healing is shown in a window of its own. */
  detached: boolean;
  onDetach: (detached: boolean) => void;
}) {
  const label = 'Damage or healing';
  const name = detached ? 'Close the HPS window' : 'Open HPS in its own window';
  return (
    <>
      {detached ? (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a form's look and meaning.
        <div role="group" aria-label={label} className={RAIL}>
          <span className={cn(RAIL_BUTTON, CHOSEN)}>DPS</span>
        </div>
      ) : (
        <MeterRail label={label} options={MEASURES} value={measure} onChange={onMeasure} />
      )}
      <ChromeButton
        label={name}
        tip={detached ? `${name} and bring HPS back here` : name}
        side="bottom"
        className={detached ? 'text-accent-foreground' : undefined}
        onClick={() => onDetach(!detached)}
      >
        <PictureInPicture2 aria-hidden />
      </ChromeButton>
    </>
  );
}

export function PvpMeasureControl({
  measure,
  onMeasure,
}: {
  measure: PvpMeasure;
  onMeasure: (measure: PvpMeasure) => void;
}) {
  return (
    <MeterRail label="PvP ranking" options={PVP_MEASURES} value={measure} onChange={onMeasure} />
  );
}

const RESET: ArmedCopy = {
  name: 'Reset meter',
  tip: 'Reset meter · clears the current fight and Total. Saved fights stay.',
  armed: 'Click again to reset the meter',
  armedTip: 'Click again to reset',
  pending: 'Resetting the meter…',
  done: 'Meter reset',
  failed: 'The meter could not reset. Try again',
};

const RECONNECT: ArmedCopy = {
  name: 'Reconnect',
  tip: 'Meter stuck or blank? This reconnects it to the game without closing Brevane.',
  armed: 'Click again to reconnect',
  armedTip: 'Click again to reconnect',
  pending: 'Reconnecting…',
  done: 'Reconnected',
  failed: "Couldn't reconnect. Close and reopen Brevane.",
};

type Action = { onPress: () => Promise<unknown> };

export function MeterResetControl({ onPress }: Action) {
  const icon = <RotateCw aria-hidden className="size-3.5" />;
  return <ArmedIconButton copy={RESET} icon={icon} onPress={onPress} />;
}

export function MeterReconnectControl({ onPress }: Action) {
  const icon = <RefreshCw aria-hidden className="size-3.5" />;
  return <ArmedIconButton copy={RECONNECT} icon={icon} onPress={onPress} />;
}

/** For a button that opens the dialog, which may be open. */
const opens = (open: boolean) => ({ 'aria-haspopup': 'dialog', 'aria-expanded': open }) as const;

export function HistoryControl({
  label,
  tip,
  open = false,
  onOpen,
}: {
  label: string;
  tip: string;
  open?: boolean;
  onOpen: () => void;
}) {
  return (
    <ChromeButton {...opens(open)} label={label} tip={tip} side="bottom" onClick={onOpen}>
      <History aria-hidden />
    </ChromeButton>
  );
}

export function FightsControl(props: { open?: boolean; onOpen: () => void }) {
  return <HistoryControl label="Fights" tip="Fights · history and log" {...props} />;
}

export function MeterActions({
  fights,
  dialogOpen,
  hotkey,
  hiding,
  onSettings,
  onHide,
}: {
  fights?: ReactNode;
  dialogOpen: boolean;
  /** The meter's hotkey as players read it, if it has one. */
  hotkey: string;
  /** The meter is being hidden. */
  hiding: boolean;
  onSettings: () => void;
  onHide: () => void;
}) {
  return (
    <>
      {fights}
      <ChromeButton
        {...opens(dialogOpen)}
        label="Meter settings"
        side="bottom"
        onClick={onSettings}
      >
        <Settings aria-hidden />
      </ChromeButton>
      <ChromeButton
        label="Hide meter"
        tip={withKeys('Hide meter', hotkey)}
        side="bottom"
        disabled={hiding}
        onClick={onHide}
      >
        <X aria-hidden />
      </ChromeButton>
    </>
  );
}
