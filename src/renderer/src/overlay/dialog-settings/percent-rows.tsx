import { useId, useState } from 'react';
import { HUD_OPACITY, type HudAppearance } from '../../hud/use-hud-appearance';
import { Help, SliderRow, TextLink } from '../../ui/dense-controls';

interface PercentRowProps {
  name: string;
  label: string;
  range: { min: number; max: number };
  value: number;
  onChange: (value: number) => void;
  disabled?: boolean;
  id?: string;
  describedBy?: string;
  onRelease?: () => void;
}

export function PercentRow({ range, describedBy, onRelease, ...row }: PercentRowProps) {
  const { value, disabled } = row;
  return (
    <SliderRow
      {...row}
      min={range.min}
      max={range.max}
      step={5}
      unit="%"
      aria-describedby={describedBy}
      aria-valuetext={`${value} percent${disabled ? ', saved value' : ''}`}
      onPointerUp={onRelease}
      onPointerCancel={onRelease}
      onKeyUp={onRelease}
      onBlur={onRelease}
    />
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
