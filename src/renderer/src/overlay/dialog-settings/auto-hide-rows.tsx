import { Droplet, Eye, EyeOff } from 'lucide-react';
import { showsHoverChoice } from '../../hud/auto-hide';
import {
  type AfterCombat,
  AUTO_HIDE_DELAYS,
  type AutoHideDelay,
  FADED_OPACITY,
} from '../../hud/use-meter-preferences';
import { type ChoiceOption, ChoiceRow, Help, Nested, SwitchRow } from '../../ui/dense-controls';
import { PercentRow } from './percent-rows';

/** What becomes of a view when nothing happens any more. */
type Afterwards = 'stay' | AfterCombat;

export const AFTER_COMBAT_OPTIONS: readonly ChoiceOption<Afterwards>[] = [
  { value: 'stay', label: 'Stay', icon: <Eye aria-hidden /> },
  { value: 'hide', label: 'Hide', icon: <EyeOff aria-hidden /> },
  { value: 'fade', label: 'Fade', icon: <Droplet aria-hidden /> },
];

export const WAIT_OPTIONS: readonly ChoiceOption<AutoHideDelay>[] = AUTO_HIDE_DELAYS.filter(
  (seconds) => seconds > 0,
).map((seconds) => ({ value: seconds, label: `${seconds} s` }));

export const DEFAULT_WAIT = 10;

interface AutoHidePreferences {
  /** How the view goes, also while it stays. */
  manner: AfterCombat;
  autoHideSeconds: AutoHideDelay;
  fadedOpacity: number;
  hoverToShow: boolean;
}

interface AutoHideRowsProps {
  name: string;
  preferences: AutoHidePreferences;
  hints: Record<Afterwards, string>;
  hoverHelp: string;
  onChange: (change: Partial<AutoHidePreferences>) => void;
}

/** Whether and how a view goes off the screen when nothing happens any more. */
export function AutoHideRows({ name, preferences, hints, hoverHelp, onChange }: AutoHideRowsProps) {
  const { manner, autoHideSeconds, fadedOpacity, hoverToShow } = preferences;
  const shown = autoHideSeconds === 0 ? 'stay' : manner;

  function choose(chosen: Afterwards) {
    if (chosen === 'stay') onChange({ autoHideSeconds: 0 });
    else onChange({ manner: chosen, autoHideSeconds: autoHideSeconds || DEFAULT_WAIT });
  }
  return (
    <>
      <ChoiceRow name={name} options={AFTER_COMBAT_OPTIONS} value={shown} onChange={choose} />
      {shown !== 'stay' && (
        <Nested label={`${name} options`}>
          <ChoiceRow
            name="Wait"
            options={WAIT_OPTIONS}
            value={autoHideSeconds}
            onChange={(seconds) => onChange({ autoHideSeconds: seconds })}
          />
          {shown === 'fade' && (
            <PercentRow
              name="Faded to"
              label="Faded to"
              range={FADED_OPACITY}
              value={fadedOpacity}
              onChange={(value) => onChange({ fadedOpacity: value })}
            />
          )}
          {showsHoverChoice({ afterCombat: manner, autoHideSeconds }) && (
            <SwitchRow
              name="Show on hover"
              help={hoverHelp}
              checked={hoverToShow}
              onChange={(checked) => onChange({ hoverToShow: checked })}
            />
          )}
        </Nested>
      )}
      <div className="pl-3.5">
        <Help>{hints[shown]}</Help>
      </div>
    </>
  );
}
