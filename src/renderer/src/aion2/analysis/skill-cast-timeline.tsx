import {
  common_unknown1,
  rezoziradudu_detail_columnskill4,
  rezoziradudu_experimental_observation3,
  rezoziradudu_experimental_time3,
  rezoziradudu_skillperformance_activation4,
  rezoziradudu_skillperformance_activationcount5,
  rezoziradudu_skillperformance_activations4,
  rezoziradudu_skillperformance_allgaps5,
  rezoziradudu_skillperformance_castat5,
  rezoziradudu_skillperformance_castgap5,
  rezoziradudu_skillperformance_casttooltip5,
  rezoziradudu_skillperformance_cooldowncount5,
  rezoziradudu_skillperformance_cooldownonly5,
  rezoziradudu_skillperformance_cooldownstart5,
  rezoziradudu_skillperformance_duration4,
  rezoziradudu_skillperformance_firstactivation5,
  rezoziradudu_skillperformance_firstcast5,
  rezoziradudu_skillperformance_gap4,
  rezoziradudu_skillperformance_gaptime5,
  rezoziradudu_skillperformance_incomplete4,
  rezoziradudu_skillperformance_interval4,
  rezoziradudu_skillperformance_nocasts5,
  rezoziradudu_skillperformance_notiming5,
  rezoziradudu_skillperformance_previousgap5,
  rezoziradudu_skillperformance_provisionalhelp5,
  rezoziradudu_skillperformance_provisionaltime5,
  rezoziradudu_skillperformance_readyinterval5,
  rezoziradudu_skillperformance_remaining4,
  rezoziradudu_skillperformance_selectedcast5,
  rezoziradudu_skillperformance_timeline4,
  rezoziradudu_skillperformance_timelinehelp5,
  rezoziradudu_skillperformance_unusedready5,
  rezoziradudu_skillperformance_update4,
} from 'generated/messages';
import { memo, type ReactNode, useMemo, useState } from 'react';
import { type RotationLane, skillRotation } from '@/lib/aion2-combat/rotation';
import type { ActorDetail } from '@/shared/fights/aion2-combat-detail';
import { Disclosure } from '../../ui/raised/disclosure';
import { type SkillIdentity, SkillName, tip } from './skill-performance-parts';

const SCALE = [0, 0.25, 0.5, 0.75, 1];

function secondsText(ms: number) {
  return `${(ms / 1000).toFixed(2)}s`;
}

/** A cast by its skill and its place among that skill's casts. */
interface CastSelection {
  skillCode: number;
  place: number;
}

interface Axis {
  startMs: number;
  spanMs: number;
}

function timeAxis(lanes: readonly RotationLane[], durationMs: number): Axis {
  const startMs = lanes.reduce((earliest, { casts }) => Math.min(earliest, casts[0] ?? 0), 0);
  return { startMs, spanMs: Math.max(1, durationMs - startMs) };
}

interface SkillCastTimelineProps {
  actor: Pick<ActorDetail, 'skillActions'>;
  durationMs: number;
  identity: (skillCode: number) => SkillIdentity;
  /** Some of the fight may not have been seen. */
  incomplete: boolean;
}

/** When a player used each skill, and how long it lay ready without being used. */
export function SkillCastTimeline({
  actor: { skillActions },
  durationMs,
  identity,
  incomplete,
}: SkillCastTimelineProps) {
  const [cooldownOnly, setCooldownOnly] = useState(false);
  const [selection, setSelection] = useState<CastSelection | null>(null);
  const lanes = useMemo(
    () => skillRotation(skillActions ?? [], durationMs, incomplete, cooldownOnly),
    [skillActions, durationMs, incomplete, cooldownOnly],
  );
  const axis = useMemo(() => timeAxis(lanes, durationMs), [lanes, durationMs]);
  if (!skillActions) return <Nothing>{rezoziradudu_skillperformance_notiming5()}</Nothing>;
  if (lanes.length === 0) return <Nothing>{rezoziradudu_skillperformance_nocasts5()}</Nothing>;

  return (
    <section
      aria-label={rezoziradudu_skillperformance_timeline4()}
      className="grid grid-cols-1 gap-3 text-xs tabular-nums"
    >
      <div className="grid max-w-[75ch] gap-1 text-muted-foreground">
        <h3 className="font-semibold text-foreground text-sm">
          {rezoziradudu_skillperformance_activations4()}
        </h3>
        <p>{rezoziradudu_skillperformance_timelinehelp5()}</p>
      </div>
      <label className="flex w-fit cursor-pointer items-center gap-1.5">
        <input
          type="checkbox"
          checked={cooldownOnly}
          onChange={({ target }) => {
            setCooldownOnly(target.checked);
            setSelection(null);
          }}
        />
        {rezoziradudu_skillperformance_cooldownonly5()}
      </label>
      {incomplete && <p className="text-warning">{rezoziradudu_skillperformance_incomplete4()}</p>}
      <p className="max-w-[75ch] text-muted-foreground">
        {rezoziradudu_skillperformance_provisionalhelp5()}
      </p>
      <div className="overflow-x-auto rounded-lg border bg-card">
        <div className="min-w-180 pr-3">
          <div className="flex justify-between py-1.5 pl-44 text-2xs text-faint">
            {SCALE.map((part) => (
              <span key={part}>{secondsText(axis.startMs + axis.spanMs * part)}</span>
            ))}
          </div>
          {lanes.map((lane) => (
            <Lane
              key={lane.skillCode}
              lane={lane}
              axis={axis}
              identity={identity}
              cooldownOnly={cooldownOnly}
              selected={selection?.skillCode === lane.skillCode ? selection.place : null}
              onSelect={setSelection}
            />
          ))}
        </div>
      </div>
      <SelectedCast lanes={lanes} selection={selection} identity={identity} />
      <Disclosure label={rezoziradudu_skillperformance_allgaps5()}>
        <GapTable lanes={lanes} identity={identity} />
      </Disclosure>
    </section>
  );
}

function Nothing({ children }: { children: ReactNode }) {
  return <p className="text-muted-foreground text-xs">{children}</p>;
}

interface LaneProps {
  lane: RotationLane;
  axis: Axis;
  identity: SkillCastTimelineProps['identity'];
  cooldownOnly: boolean;
  /** The place of the selected cast. */
  selected: number | null;
  onSelect: (selection: CastSelection) => void;
}

/** A fight has up to two thousand casts: selecting one draws its own lane anew, not all of them. */
const Lane = memo(function Lane({
  lane,
  axis: { startMs, spanMs },
  identity,
  cooldownOnly,
  selected,
  onSelect,
}: LaneProps) {
  const { skillCode, casts, gaps, unusedReady, castsPerSecond } = lane;
  const label = identity(skillCode);
  const { name } = label;
  const countText = cooldownOnly
    ? rezoziradudu_skillperformance_cooldowncount5
    : rezoziradudu_skillperformance_activationcount5;
  const type = cooldownOnly
    ? rezoziradudu_skillperformance_cooldownstart5()
    : rezoziradudu_skillperformance_activation4();
  const percent = (ms: number) => `${(ms * 100) / spanMs}%`;
  const span = ({ startMs: from, endMs }: { startMs: number; endMs: number }) => ({
    left: percent(from - startMs),
    width: percent(endMs - from),
  });

  return (
    <div className="flex items-center border-t">
      <div className="sticky left-0 z-2 w-44 shrink-0 bg-card py-1.5 pr-2 pl-3">
        <div data-tip={name} className="flex font-medium">
          <SkillName identity={label} />
        </div>
        <p className="text-2xs text-muted-foreground leading-tight">
          {countText({ count: casts.length, rate: castsPerSecond.toFixed(2) })}
        </p>
        <p className="text-2xs text-muted-foreground leading-tight">
          {rezoziradudu_skillperformance_unusedready5({ time: unusedReadyText(lane) })}
        </p>
      </div>
      <div className="relative isolate h-10 min-w-0 flex-1 border-x">
        {gaps.map((gap, place) => (
          <span
            key={place}
            {...tip(
              rezoziradudu_skillperformance_castgap5({
                time: secondsText(gap.endMs - gap.startMs),
              }),
            )}
            style={span(gap)}
            className="absolute top-3 flex h-4 items-center before:h-px before:w-full before:bg-white/25"
          />
        ))}
        {unusedReady.map((ready) => (
          <span
            key={ready.startMs}
            {...tip(
              rezoziradudu_skillperformance_readyinterval5({
                start: secondsText(ready.startMs),
                end: secondsText(ready.endMs),
              }),
            )}
            style={span(ready)}
            className="absolute top-3 h-4 bg-warning/35"
          />
        ))}
        {casts.map((atMs, place) => {
          const time = secondsText(atMs);
          const previous = casts[place - 1];
          const detail =
            previous === undefined
              ? rezoziradudu_skillperformance_firstcast5()
              : rezoziradudu_skillperformance_gaptime5({ time: secondsText(atMs - previous) });
          return (
            <button
              key={place}
              type="button"
              aria-label={rezoziradudu_skillperformance_castat5({ name, type, time })}
              aria-pressed={selected === place}
              {...tip(rezoziradudu_skillperformance_casttooltip5({ time, detail }))}
              onClick={() => onSelect({ skillCode, place })}
              style={{ left: percent(atMs - startMs) }}
              className="absolute top-2 h-6 w-2 -translate-x-1/2 rounded-xs border border-card bg-primary hover:z-1 hover:bg-foreground focus-visible:z-1 aria-pressed:z-1 aria-pressed:bg-foreground"
            />
          );
        })}
      </div>
    </div>
  );
});

function unusedReadyText({ unusedReadyMs, provisional }: RotationLane) {
  if (unusedReadyMs === null) return common_unknown1();
  const time = secondsText(unusedReadyMs);
  return provisional ? rezoziradudu_skillperformance_provisionaltime5({ time }) : time;
}

interface LanesProps {
  lanes: readonly RotationLane[];
  identity: SkillCastTimelineProps['identity'];
}

function SelectedCast({
  lanes,
  selection,
  identity,
}: LanesProps & { selection: CastSelection | null }) {
  const { skillCode, place = 0 } = selection ?? {};
  const casts = lanes.find((lane) => lane.skillCode === skillCode)?.casts ?? [];
  const atMs = casts[place];
  if (skillCode === undefined || atMs === undefined) return null;
  const { name } = identity(skillCode);
  const previous = casts[place - 1];
  return (
    <p role="status">
      {rezoziradudu_skillperformance_selectedcast5({ name, time: secondsText(atMs) })}{' '}
      {previous === undefined
        ? rezoziradudu_skillperformance_firstactivation5()
        : rezoziradudu_skillperformance_previousgap5({ time: secondsText(atMs - previous) })}
    </p>
  );
}

function GapTable({ lanes, identity }: LanesProps) {
  return (
    <div className="overflow-x-auto">
      <table className="w-full text-left tabular-nums">
        <thead className="text-muted-foreground">
          <tr>
            <Head>{rezoziradudu_detail_columnskill4()}</Head>
            <Head>{rezoziradudu_experimental_observation3()}</Head>
            <Head>{rezoziradudu_experimental_time3()}</Head>
            <Head>{rezoziradudu_skillperformance_duration4()}</Head>
          </tr>
        </thead>
        <tbody>
          {lanes.flatMap(({ skillCode, gaps, cooldownUpdates }) => {
            const { name } = identity(skillCode);
            return [
              ...gaps.map(({ startMs, endMs }, place) => (
                <Observation
                  key={`${skillCode} gap ${place}`}
                  cells={[
                    name,
                    rezoziradudu_skillperformance_gap4(),
                    rezoziradudu_skillperformance_interval4({
                      start: secondsText(startMs),
                      end: secondsText(endMs),
                    }),
                    secondsText(endMs - startMs),
                  ]}
                />
              )),
              ...cooldownUpdates.map(({ atMs, remainingMs }, place) => (
                <Observation
                  key={`${skillCode} update ${place}`}
                  cells={[
                    name,
                    rezoziradudu_skillperformance_update4(),
                    secondsText(atMs),
                    rezoziradudu_skillperformance_remaining4({
                      time: secondsText(remainingMs ?? 0),
                    }),
                  ]}
                />
              )),
            ];
          })}
        </tbody>
      </table>
    </div>
  );
}

function Head({ children }: { children: ReactNode }) {
  return (
    <th scope="col" className="py-1 pr-4 font-medium">
      {children}
    </th>
  );
}

function Observation({ cells }: { cells: readonly string[] }) {
  return (
    <tr className="border-t">
      {cells.map((text, place) => (
        <td key={place} className="py-1 pr-4">
          {text}
        </td>
      ))}
    </tr>
  );
}
