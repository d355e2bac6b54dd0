import { type ComponentProps, type CSSProperties, useId, useState } from 'react';
import { HUD_OPACITY, type HudAppearance } from '../../hooks/hud/use-hud-appearance';
import { Help, TEXT_LINK } from '../dense-controls';

interface PercentRowProps {
  name: string;
  /** The slider's own name, which says more than the row's. */
  label: string;
  range: { min: number; max: number };
  value: number;
  onChange: (value: number) => void;
  disabled?: boolean;
  id?: string;
  describedBy?: string;
  onRelease?: () => void;
}

/** Tells every movement of its slider. */
export function PercentRow({
  name,
  label,
  range: { min, max },
  value,
  onChange,
  disabled = false,
  id,
  describedBy,
  onRelease,
}: PercentRowProps) {
  const fill = `${((value - min) * 100) / (max - min)}%`;
  return (
    <label data-row="" className="flex min-h-7 items-center gap-3">
      <span className="w-28 shrink-0 text-foreground text-sm">{name}</span>
      <input
        type="range"
        id={id}
        aria-label={label}
        aria-describedby={describedBy}
        aria-valuetext={`${value} percent${disabled ? ', saved value' : ''}`}
        disabled={disabled}
        min={min}
        max={max}
        step={5}
        value={value}
        className="hud-range min-w-0 flex-1"
        style={{ '--hud-range-fill': fill } as CSSProperties}
        onChange={(event) => onChange(event.target.valueAsNumber)}
        onPointerUp={onRelease}
        onPointerCancel={onRelease}
        onKeyUp={onRelease}
        onBlur={onRelease}
      />
      <span className="w-10 shrink-0 text-right text-muted text-xs">{value}%</span>
    </label>
  );
}

/** Tells only the value that the slider is left at. */
export function SettledPercentRow({ value, onChange, ...row }: Omit<PercentRowProps, 'onRelease'>) {
  const [pending, setPending] = useState<number | null>(null);
  function release() {
    if (pending === null) return;
    setPending(null);
    onChange(pending);
  }
  return <PercentRow {...row} value={pending ?? value} onChange={setPending} onRelease={release} />;
}

interface CardBackgroundRowsProps {
  /** The card's name, for assistive technology. */
  surface: string;
  appearance: Pick<HudAppearance, 'opacity' | 'titleOpacity'>;
  onChange: (change: Partial<Pick<HudAppearance, 'opacity' | 'titleOpacity'>>) => void;
}

/** The title bar is as opaque as the rest of the card until the player moves it. */
export function CardBackgroundRows({ surface, appearance, onChange }: CardBackgroundRowsProps) {
  const { opacity, titleOpacity } = appearance;
  const titleBarId = useId();
  const noteId = useId();
  const follows = titleOpacity === null;

  function followAgain() {
    onChange({ titleOpacity: null });
    // The button that had the focus goes.
    document.getElementById(titleBarId)?.focus();
  }
  return (
    <>
      <PercentRow
        name="Background"
        label={`${surface} background opacity`}
        range={HUD_OPACITY}
        value={opacity}
        onChange={(value) => onChange({ opacity: value })}
      />
      <PercentRow
        name="Title bar"
        label={`${surface} title bar opacity`}
        id={titleBarId}
        describedBy={follows ? noteId : undefined}
        range={HUD_OPACITY}
        value={titleOpacity ?? opacity}
        onChange={(value) => onChange({ titleOpacity: value })}
      />
      {follows ? (
        <Help id={noteId}>Follows Background until you move it.</Help>
      ) : (
        <Help>
          <TextLink onClick={followAgain}>Follow Background again</TextLink>
        </Help>
      )}
    </>
  );
}

/** A button inside or below a text. */
export function TextLink(props: ComponentProps<'button'>) {
  return <button {...props} type="button" className={TEXT_LINK} />;
}
