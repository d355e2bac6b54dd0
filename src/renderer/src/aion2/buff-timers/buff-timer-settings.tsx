/*
 * Lets the player choose which buffs, debuffs and skill cooldowns show over the game, and how
 * their stacks look. Preferences come from one store and pass down with its change function; each
 * control sends back just the fields it alters. The lists of single effects and skills join what
 * the timers feed has seen with what is already hidden, so that a hidden entry can be turned on
 * again. Preferences record what is hidden, while the switches say what is shown, so the value is
 * inverted on the way in and out.
 */
import { type ReactNode, useId } from 'react';
import { classBand, classCooldownSkills, skillBand } from '@/shared/aion2-combat/skill-cooldowns';
import { TIMER_GROUPS, type TimerGroup } from '@/shared/readings/aion2-own-timers';
import { useGameFeatures, useOverlayStatus } from '../../hud/overlay-state';
import {
  ChoiceRow,
  Group,
  Help,
  Row,
  SliderRow,
  SwitchRow,
  TextLink,
} from '../../ui/dense-controls';
import { Button } from '../../ui/flat/button';
import { Switch } from '../../ui/switch';
import { CodeIcon } from '../fight/code-icon';
import { type CombatLabel, effectLabel, skillLabel } from '../meter/combat-labels';
import { useCombatCatalog } from '../meter/use-combat-catalog';
import { type BuffTimerPreferences, useBuffTimerPreferences } from './buff-timer-preferences';
import { EndArrangingOnEscape } from './end-arranging';
import { type OwnTimersReading, useOwnTimersPart } from './own-timers-feed';
import { TIMER_GROUP_LABELS, TIMER_GROUP_SWITCH } from './shown-timers';
import { TIMER_ICON_SIZE, type TimerStyle, withTimerStyle } from './timer-layout';
import { splitTimerStack } from './timer-stack-places';

/**
 * Kept as literal types, so that a chosen value fits the flow of a timer style.
 */
const FLOWS = [
  { value: 'row', label: 'Left to right' },
  { value: 'column', label: 'Top to bottom' },
] as const;

interface TimerSettingsProps {
  preferences: BuffTimerPreferences;
  /**
   * Takes the changed fields alone; the rest of the preferences stay as they are.
   */
  change: (fields: Partial<BuffTimerPreferences>) => void;
}

/** The list of hidden codes with one more or less. */
function toggled(codes: readonly number[], code: number, on: boolean): readonly number[] {
  // Here `on` means listed as hidden, so callers pass the opposite of their switch. With 7 turned
  // back on, [5, 7] becomes [5].
  if (!on) return codes.filter((other) => other !== code);
  // A code that is already there returns the same array, so no duplicate gets in. Otherwise the
  // code goes at the end of a new array and the old one is left untouched.
  return codes.includes(code) ? codes : [...codes, code];
}

/** Where the desktop drags the windows, nobody can tell which ones touch. */
const arrangingHelp = () =>
  window.bvOverlay.compositorPlacement
    ? 'Drag each stack where you want it. Escape or Done ends it.'
    : 'Drag each stack where you want it. Drop one against another to join them. Escape or Done ends it.';

export function BuffTimerSettings() {
  const { preferences, change } = useBuffTimerPreferences();

  // Without it the stacks can't be arranged, but the other settings remain usable.
  const { damageMeter } = useGameFeatures();
  // The Escape handler is mounted just while arranging, so the key keeps its usual meaning at
  // other times.
  const { timersArranging } = useOverlayStatus();

  function arrange() {
    // The windows to arrange have to be there first.
    change({ enabled: true });
    // The store's change reports the wanted windows before it returns, so this request follows
    // that one. If the timers were on already, the windows are unchanged and this is the sole
    // message.
    window.bvOverlay.arrangeTimers(true);
  }
  return (
    <>
      <Group title="On screen">
        <SwitchRow
          name="Show buffs & cooldowns"
          help="Your buffs, the debuffs on you and your skill cooldowns, as icons over the game."
          checked={preferences.enabled}
          onChange={(enabled) => change({ enabled })}
        />
        <Row name="Stacks">
          <Button
            size="sm"
            className="h-6 rounded-md px-2.5"
            disabled={!damageMeter}
            onClick={arrange}
          >
            Arrange
          </Button>
        </Row>
        <Help>{damageMeter ? arrangingHelp() : 'Start AION 2 to arrange them.'}</Help>
        {timersArranging && <EndArrangingOnEscape />}
        <SwitchRow
          name="Show passives"
          title="Passives and toggles that never end"
          checked={preferences.showEndless}
          onChange={(showEndless) => change({ showEndless })}
        />
      </Group>
      {TIMER_GROUPS.map((group) => (
        <GroupSettings key={group} group={group} preferences={preferences} change={change} />
      ))}
      <SeenTimers preferences={preferences} change={change} />
    </>
  );
}

function GroupSettings({ group, preferences, change }: TimerSettingsProps & { group: TimerGroup }) {
  const { layout } = preferences;
  const label = TIMER_GROUP_LABELS[group];
  // The name of the preference that shows or hides this group, used both to read the switch and as
  // the computed key to write it.
  const shown = TIMER_GROUP_SWITCH[group];
  const { flow, iconSize } = layout.styles[group];
  // Merges part of a style into the present layout and saves the layout as a whole, so size and
  // flow can be set one at a time.
  const setStyle = (style: Partial<TimerStyle>) =>
    change({ layout: withTimerStyle(layout, group, style) });
  const stack = layout.stacks.find(({ groups }) => groups.includes(group));
  // Empty when the group stands alone or is in no stack, and then the row for splitting is left
  // out. In a stack of three, two neighbours remain and their labels are joined with "and".
  const neighbours = stack?.groups.filter((other) => other !== group) ?? [];
  return (
    <Group title={label}>
      <SwitchRow
        name="Show"
        label={`Show ${label.toLowerCase()}`}
        checked={preferences[shown]}
        onChange={(on) => change({ [shown]: on })}
      />
      <SliderRow
        name="Icon size"
        label={`${label} icon size`}
        min={TIMER_ICON_SIZE.min}
        max={TIMER_ICON_SIZE.max}
        step={TIMER_ICON_SIZE.step}
        value={iconSize}
        unit=" px"
        aria-valuetext={`${iconSize} pixels`}
        onChange={(size) => setStyle({ iconSize: size })}
      />
      <ChoiceRow
        name="Icons run"
        label={`${label} icons run`}
        options={FLOWS}
        value={flow}
        onChange={(chosen) => setStyle({ flow: chosen })}
      />
      {neighbours.length > 0 && (
        <Row
          name={`Stacked with ${neighbours.map((other) => TIMER_GROUP_LABELS[other]).join(' and ')}`}
        >
          <TextLink
            className="self-center!"
            onClick={() => splitTimerStack(layout, group, (split) => change({ layout: split }))}
          >
            Split into its own stack
          </TextLink>
        </Row>
      )}
      {group === 'cooldowns' && <CooldownSkills preferences={preferences} change={change} />}
    </Group>
  );
}

const seenTimers = ({ seen }: OwnTimersReading) => seen;

/** Which skills are those of the player's class, as far as it is known. */
function ownBand({ timers }: OwnTimersReading) {
  // The class itself goes first. Without it, the first running cooldown whose skill has a known
  // band decides: bands of null, 14 and 12 give 14. Null means that neither source can tell.
  return (
    classBand(timers?.classId ?? null) ??
    timers?.cooldowns.map(({ code }) => skillBand(code)).find((known) => known !== null) ??
    null
  );
}

/**
 * Gathers the skills to list, one for each cooldown group, from three sources in order: those of
 * the class, those seen, and those hidden. The group is the key because hiding works by group; the
 * skill serves to name it.
 */
function useClassCooldowns(hidden: readonly number[]) {
  const band = useOwnTimersPart(ownBand);
  const seen = useOwnTimersPart(seenTimers);
  const skills = new Map<number, number>();
  for (const { groupCode, skillCode } of band === null ? [] : classCooldownSkills(band))
    skills.set(groupCode, skillCode);
  // A hidden entry is stored as a group code alone, so that code also stands in for the skill.
  // Coming after the seen ones, it doesn't displace a real skill code for the same group.
  const others = [
    ...seen.cooldowns,
    ...hidden.map((code) => ({ groupCode: code, skillCode: code })),
  ];
  for (const { groupCode, skillCode } of others) {
    // Leaves out skills known to be another class's. With band 14, a skill of band 12 is dropped,
    // while one without a band counts as the player's own. While the class is unknown, nothing is
    // dropped. Hidden codes left out here stay in the preferences.
    const ownClass = band === null || (skillBand(skillCode) ?? band) === band;
    if (ownClass && !skills.has(groupCode)) skills.set(groupCode, skillCode);
  }
  // Pairs of group code and skill code, in the order in which the groups were first added.
  return [...skills];
}

function CooldownSkills({ preferences: { hiddenCooldowns }, change }: TimerSettingsProps) {
  const catalog = useCombatCatalog();
  const skills = useClassCooldowns(hiddenCooldowns);
  // Reached when the class gives no skills and nothing fitting was seen or hidden.
  if (skills.length === 0)
    return <Help>Your class's skills list here once Vantor sees your character.</Help>;
  return (
    <SeenList title="Skills">
      {skills.map(([groupCode, skillCode]) => (
        <SeenItem
          key={groupCode}
          label={skillLabel(catalog, skillCode)}
          shown={!hiddenCooldowns.includes(groupCode)}
          onShow={(on) => change({ hiddenCooldowns: toggled(hiddenCooldowns, groupCode, !on) })}
        />
      ))}
    </SeenList>
  );
}

function SeenTimers({ preferences: { hiddenEffects }, change }: TimerSettingsProps) {
  const catalog = useCombatCatalog();
  const seen = useOwnTimersPart(seenTimers);
  // Seen effects come first, then hidden ones not seen this session; the set drops repeats. Seen 3
  // and 5 with hidden 5 and 9 list 3, 5 and 9.
  const effects = [...new Set([...seen.effects, ...hiddenEffects])].map((code) => ({
    code,
    label: effectLabel(catalog, code),
  }));
  // The catalog's label decides the list, so an effect that isn't marked as a debuff lands among
  // the buffs.
  const lists = [
    { title: 'Buffs', entries: effects.filter(({ label }) => !label.debuff) },
    { title: 'Debuffs', entries: effects.filter(({ label }) => label.debuff) },
  ];
  // The hint stands in while both lists are empty; a single empty list just drops out along with
  // its title.
  return (
    <Group title="Seen this session">
      {effects.length === 0 && <Help>Your buffs and debuffs list here once you get them.</Help>}
      {lists.map(
        ({ title, entries }) =>
          entries.length > 0 && (
            <SeenList key={title} title={title}>
              {entries.map(({ code, label }) => (
                <SeenItem
                  key={code}
                  label={label}
                  shown={!hiddenEffects.includes(code)}
                  onShow={(on) => change({ hiddenEffects: toggled(hiddenEffects, code, !on) })}
                />
              ))}
            </SeenList>
          ),
      )}
    </Group>
  );
}

function SeenList({ title, children }: { title: string; children: ReactNode }) {
  // Several of these lists are on the page at once, so each needs an id of its own to tie the
  // section to its heading.
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className="flex flex-col">
      <h4 id={titleId} className="font-semibold text-muted text-xs">
        {title}
      </h4>
      <ul>{children}</ul>
    </section>
  );
}

interface SeenItemProps {
  label: CombatLabel;
  /**
   * The opposite of being in the list of hidden codes.
   */
  shown: boolean;
  onShow: (on: boolean) => void;
}

function SeenItem({ label, shown, onShow }: SeenItemProps) {
  return (
    <li className="flex min-h-7 items-center gap-2">
      <CodeIcon label={label} className="size-5 rounded-full" />
      <span className="min-w-0 flex-1 truncate text-sm">{label.name}</span>
      <Switch label={`Show ${label.name}`} checked={shown} onChange={onShow} />
    </li>
  );
}
