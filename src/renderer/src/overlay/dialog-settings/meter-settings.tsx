import { type ReactNode, useEffect, useState } from 'react';
import type { OverlaySettings } from '@/shared/overlay/overlay';
import { followStatus, type MeterBridge } from '../../aion2/meter/frames/use-aion2-meter';
import { clockTime } from '../../aion2/meter/pvp-presentation';
import {
  DEFAULT_HUD_APPEARANCE,
  HUD_BARS,
  METER_APPEARANCE_KEY,
  TOOLBAR_APPEARANCE_KEY,
  useHudAppearance,
} from '../../hud/use-hud-appearance';
import {
  DEFAULT_METER_PREFERENCES,
  type MeterPreferences,
  useMeterPreferences,
} from '../../hud/use-meter-preferences';
import { BossFightPublishingSwitch } from '../../overlay-settings/boss-fight-publishing';
import { ChoiceRow, Group, Help, Row, SwitchRow, TextLink } from '../../ui/dense-controls';
import { Tip } from '../../ui/flat/tooltip';
import { AutoHideRows } from './auto-hide-rows';
import {
  BAR_COLOR_OPTIONS,
  BAR_LENGTH_OPTIONS,
  DOCK_OPTIONS,
  FIGHTS_OPTIONS,
  NUMBER_OPTIONS,
  RATE_BASIS_OPTIONS,
  ROW_DENSITY_OPTIONS,
  ROW_PARTS,
  SCORE_OPTIONS,
  TIMED_PARSE_OPTIONS,
} from './meter-setting-options';
import { CardBackgroundRows, PercentRow } from './percent-rows';

const AFTER_COMBAT_HINTS = {
  stay: 'The meter stays on screen after a fight.',
  hide: 'The meter leaves the screen after a fight and comes back when the next one starts.',
  fade: 'The meter turns see-through after a fight. It stays clickable and comes back to full when combat starts or you point at it.',
};

const BAR_COLOR_HELP: Partial<Record<MeterPreferences['barColor'], string>> = {
  outline: 'Bar opacity sets how much of the fill shows.',
  accent: 'Change the color under Appearance, Accent color.',
};

/** One of the settings that the main process keeps. */
interface Setting<Value> {
  value: Value;
  onChange: (value: Value) => void;
}

interface SavedFights extends Setting<OverlaySettings['savedFights']> {
  saveTrainingDummyFights: boolean;
  onSaveTrainingDummyFightsChange: (save: boolean) => void;
}

interface MeterSettingsProps {
  /** There is a toolbar, under which the meter can dock. */
  dockable: boolean;
  bridge?: Pick<MeterBridge, 'getAion2Meter' | 'onAion2Meter'>;
  showResources?: boolean;
  savedFights?: SavedFights;
  timedParse?: Setting<OverlaySettings['timedParseMinutes']>;
  meterFights?: Setting<OverlaySettings['meterFights']>;
  keepLastFight?: Setting<boolean>;
  onlyAboveGame?: Setting<boolean>;
}

export function MeterSettings({
  dockable,
  bridge = window.bvOverlay,
  showResources = true,
  savedFights,
  timedParse,
  meterFights,
  keepLastFight,
  onlyAboveGame,
}: MeterSettingsProps) {
  const { preferences, change } = useMeterPreferences();
  return (
    <>
      {showResources && (
        <Group title="Header">
          <SwitchRow
            name="Odyle energy and keys"
            title="Your own Odyle energy and Shugo Festival keys on the meter's first line."
            help={<ResourcesHelp bridge={bridge} />}
            checked={preferences.showResources}
            onChange={(checked) => change({ showResources: checked })}
          />
        </Group>
      )}
      <RowsGroup />
      <BarsGroup />
      <Group title="After combat">
        <AutoHideRows
          name="After combat"
          preferences={{ ...preferences, manner: preferences.afterCombat }}
          hints={AFTER_COMBAT_HINTS}
          hoverHelp="Point at the meter's spot to bring it back."
          onChange={({ manner, ...fields }) =>
            change(manner ? { ...fields, afterCombat: manner } : fields)
          }
        />
        {meterFights && (
          <>
            <ChoiceRow name="Show fights" options={FIGHTS_OPTIONS} {...meterFights} />
            {meterFights.value === 'bosses' && (
              <Help>
                Trash fights don't show or count toward Total. Your last boss fight stays up.
              </Help>
            )}
          </>
        )}
        {keepLastFight && (
          <SwitchRow
            name="Keep the last fight"
            help="A new party or leaving one doesn't clear it. It stays until your next fight or Reset meter."
            checked={keepLastFight.value}
            onChange={keepLastFight.onChange}
          />
        )}
        <SwitchRow
          name="Focus mode"
          help="In combat, only the player rows show. Point at the meter to see the header."
          checked={preferences.focusMode}
          onChange={(focusMode) => change({ focusMode })}
        />
      </Group>
      <WindowGroup dockable={dockable} onlyAboveGame={onlyAboveGame} />
      {savedFights && <FightsGroup savedFights={savedFights} timedParse={timedParse} />}
    </>
  );
}

/** Apart from the rest, which a fight would otherwise draw again ten times a second. */
function ResourcesHelp({ bridge }: Required<Pick<MeterSettingsProps, 'bridge'>>) {
  const [readAt, setReadAt] = useState<number | null>(null);
  useEffect(
    () =>
      followStatus(bridge, ({ resources }) =>
        setReadAt(resources?.odyle || resources?.shugoKeys ? resources.readAt : null),
      ),
    [bridge],
  );
  return readAt === null
    ? 'Shows after you enter the world or change zone with Brevane open. Still empty? Send a bug report from Debug.'
    : `Updated ${clockTime(readAt)}.`;
}

function RowsGroup() {
  const { preferences, change } = useMeterPreferences();
  return (
    <Group title="Rows">
      <ChoiceRow
        name="Score next to name"
        options={SCORE_OPTIONS}
        value={preferences.score}
        onChange={(score) => change({ score })}
      />
      {preferences.score === 'itemLevel' && (
        <Help>Read from your party list. Solo, it comes from the Armory.</Help>
      )}
      <ChoiceRow
        name="DPS over"
        options={RATE_BASIS_OPTIONS}
        value={preferences.rateBasis}
        onChange={(rateBasis) => change({ rateBasis })}
      />
      <Help>
        Active time counts each player from their first hit to their last. Healing follows the same
        choice.
      </Help>
      {ROW_PARTS.map(({ preference, ...texts }) => (
        <SwitchRow
          key={preference}
          {...texts}
          checked={preferences[preference]}
          onChange={(checked) => change({ [preference]: checked })}
        />
      ))}
      <SwitchRow
        name="Hide other names"
        help="Everyone but you shows as their class. Handy for streaming."
        checked={preferences.hideOtherNames}
        onChange={(hideOtherNames) => change({ hideOtherNames })}
      />
    </Group>
  );
}

function BarsGroup() {
  const { preferences, change } = useMeterPreferences();
  const { appearance, changeAppearance } = useHudAppearance(METER_APPEARANCE_KEY);
  const colorHelp = BAR_COLOR_HELP[preferences.barColor];
  return (
    <Group title="Bars">
      <ChoiceRow
        name="Bar color"
        options={BAR_COLOR_OPTIONS}
        value={preferences.barColor}
        onChange={(barColor) => change({ barColor })}
      />
      {colorHelp && <Help>{colorHelp}</Help>}
      <ChoiceRow
        name="Bar length"
        options={BAR_LENGTH_OPTIONS}
        value={preferences.barLength}
        onChange={(barLength) => change({ barLength })}
      />
      <PercentRow
        name="Bar opacity"
        label="Bar opacity"
        range={HUD_BARS}
        value={appearance.barOpacity}
        onChange={(barOpacity) => changeAppearance({ barOpacity })}
      />
      <ChoiceRow
        name="Numbers"
        options={NUMBER_OPTIONS}
        value={preferences.numbers}
        onChange={(numbers) => change({ numbers })}
      />
      <ChoiceRow
        name="Row spacing"
        options={ROW_DENSITY_OPTIONS}
        value={preferences.rowDensity}
        onChange={(rowDensity) => change({ rowDensity })}
      />
    </Group>
  );
}

function WindowGroup({
  dockable,
  onlyAboveGame,
}: Pick<MeterSettingsProps, 'dockable' | 'onlyAboveGame'>) {
  const { preferences, change } = useMeterPreferences();
  const { appearance, changeAppearance } = useHudAppearance(METER_APPEARANCE_KEY);
  const toolbar = useHudAppearance(TOOLBAR_APPEARANCE_KEY);
  const { meterDock } = toolbar.appearance;
  const docked = dockable && meterDock === 'docked';

  function reset() {
    const { width, barOpacity, opacity, titleOpacity } = DEFAULT_HUD_APPEARANCE;
    changeAppearance({ width, barOpacity, ...(docked ? {} : { opacity, titleOpacity }) });
    const { barColor, barLength, numbers, rowDensity } = DEFAULT_METER_PREFERENCES;
    change({ barColor, barLength, numbers, rowDensity });
  }
  return (
    <Group title="Window">
      {dockable && (
        <>
          <ChoiceRow
            name="Placement"
            options={DOCK_OPTIONS}
            value={meterDock}
            onChange={(dock) => toolbar.changeAppearance({ meterDock: dock })}
          />
          <Help>Docked: sits under the toolbar and moves with it.</Help>
        </>
      )}
      {!docked && (
        <SwitchRow
          name="Lock position"
          help="The meter stays where it is. You can still change its width and click it."
          checked={preferences.positionLocked}
          onChange={(positionLocked) => change({ positionLocked })}
        />
      )}
      {onlyAboveGame && (
        <SwitchRow
          name="Only above the game"
          help="Hides the overlay while you use another app."
          checked={onlyAboveGame.value}
          onChange={onlyAboveGame.onChange}
        />
      )}
      {docked ? (
        <>
          <Row name="Background" />
          <Help>Uses the toolbar's background. Change it under Toolbar.</Help>
        </>
      ) : (
        <CardBackgroundRows surface="Meter" appearance={appearance} onChange={changeAppearance} />
      )}
      <Row name="Width">
        <span className="flex items-center gap-2 text-muted text-xs">
          {appearance.width} px
          <Tip content={`Back to ${DEFAULT_HUD_APPEARANCE.width} px`}>
            <TextLink
              disabled={appearance.width === DEFAULT_HUD_APPEARANCE.width}
              onClick={() => changeAppearance({ width: DEFAULT_HUD_APPEARANCE.width })}
            >
              Reset
            </TextLink>
          </Tip>
        </span>
      </Row>
      <Help>Drag the meter's right edge to change its width.</Help>
      <Tip
        content={`Back to default width, ${docked ? '' : 'background, title bar, '}bar color, bar length, opacity, numbers and spacing.`}
      >
        <TextLink onClick={reset}>Reset bars and window</TextLink>
      </Tip>
    </Group>
  );
}

function savedFightsHelp({ value, saveTrainingDummyFights }: SavedFights): ReactNode {
  if (value === 'all') return 'Every fight goes to Fight history on this PC.';
  const others = saveTrainingDummyFights ? 'Trash fights' : 'Other fights';
  return `${others} still show live but don't go to Fight history. Reset meter mid-fight keeps that fight anyway.`;
}

function FightsGroup({
  savedFights,
  timedParse,
}: Pick<MeterSettingsProps, 'timedParse'> & { savedFights: SavedFights }) {
  const { value, onChange, saveTrainingDummyFights } = savedFights;
  const all = value === 'all';
  return (
    <Group title="Fights">
      <ChoiceRow name="Save fights" options={FIGHTS_OPTIONS} value={value} onChange={onChange} />
      <Help>{savedFightsHelp(savedFights)}</Help>
      <SwitchRow
        name="Save training dummy fights"
        help={all ? 'Included when Save fights is All.' : undefined}
        disabled={all}
        checked={all || saveTrainingDummyFights}
        onChange={savedFights.onSaveTrainingDummyFightsChange}
      />
      {timedParse && (
        <>
          <ChoiceRow name="Timed dummy parse" options={TIMED_PARSE_OPTIONS} {...timedParse} />
          <Help>
            Times a training dummy fight from your first hit. When time's up, hits are ignored for 8
            seconds and the fight goes to Fight history.
          </Help>
        </>
      )}
      <BossFightPublishingSwitch />
    </Group>
  );
}
