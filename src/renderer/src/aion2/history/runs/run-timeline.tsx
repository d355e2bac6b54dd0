import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { cn } from '../../../ui/cn';
import { Tip } from '../../../ui/flat/tooltip';
import { targetLabel } from '../../meter/combat-labels';
import { combatTime } from '../../meter/frames/combat-time';
import { type FightOutcome, type FightRun, type RunPull, runBosses } from './dungeon-runs';

/** How a try at a boss is filled: a kill is solid, a wipe striped. */
export const PULL_FILL: Record<FightOutcome, string> = {
  kill: 'bg-success',
  wipe: 'bg-[repeating-linear-gradient(135deg,var(--color-destructive)_0_3px,color-mix(in_srgb,var(--color-destructive)_35%,transparent)_3px_6px)]',
};

/** In percent of the run, so that the shortest pull can still be pressed. */
const LEAST_WIDTH = 0.8;
const LEAST_NAME_ROOM = 8;
const NAME_GAP = 1;

interface RunTimelineProps {
  run: FightRun;
  catalog: CombatCatalog | null;
  onOpen: (fight: MeterFight) => void;
}

function resultWord({ boss, outcome }: RunPull) {
  return boss ? (outcome ?? 'result unknown') : 'trash';
}

/** The names that fit above the bar, each where its boss was first tried. */
function bossMarks(run: FightRun, edgeOf: (pull: RunPull) => number) {
  const marks = runBosses(run)
    .map(({ targetCode, tries }) => ({ targetCode, left: edgeOf(tries[0]!) }))
    .sort((one, other) => one.left - other.left);
  return marks
    .map((mark, place) => {
      return { ...mark, room: (marks[place + 1]?.left ?? 100) - mark.left - NAME_GAP };
    })
    .filter(({ room }) => room >= LEAST_NAME_ROOM);
}

/** The fights of a run where they took place in it. */
export function RunTimeline({ run, catalog, onOpen }: RunTimelineProps) {
  const spanMs = Math.max(run.endedAt - run.startedAt, 1);
  const offsetOf = ({ fight }: RunPull) => (fight.startedAt ?? run.startedAt) - run.startedAt;
  const edgeOf = (pull: RunPull) => (offsetOf(pull) * 100) / spanMs;
  const nameOf = (templateCode: number | null) => targetLabel(catalog, { templateCode }).name;
  return (
    <section aria-label="Run timeline" className="flex flex-col gap-1">
      <div aria-hidden className="relative h-4 text-2xs text-muted">
        {bossMarks(run, edgeOf).map(({ targetCode, left, room }) => (
          <span
            key={targetCode}
            className="absolute truncate"
            style={{ left: `${left}%`, maxWidth: `${room}%` }}
          >
            {nameOf(targetCode)}
          </span>
        ))}
      </div>
      <div className="relative h-6 rounded-md bg-muted/60">
        {run.pulls.map((pull) => {
          const { fight, boss, outcome } = pull;
          const name = `${nameOf(fight.targetCode)}, ${resultWord(pull)}, ${combatTime(fight.durationMs)}, ${combatTime(offsetOf(pull))} into the run`;
          return (
            <Tip key={fight.sourceKey} content={name}>
              <button
                type="button"
                aria-label={name}
                onClick={() => onOpen(fight)}
                className={cn(
                  'absolute rounded-[3px] transition-[filter] hover:z-1 hover:brightness-125 focus-visible:z-1',
                  boss ? 'inset-y-0' : 'inset-y-1.5',
                  outcome ? PULL_FILL[outcome] : boss ? 'bg-white/35' : 'bg-white/20',
                )}
                style={{
                  left: `${edgeOf(pull)}%`,
                  width: `${Math.max((fight.durationMs * 100) / spanMs, LEAST_WIDTH)}%`,
                }}
              />
            </Tip>
          );
        })}
      </div>
      <div aria-hidden className="flex justify-between text-2xs text-faint tabular-nums">
        <span>0:00</span>
        <span>{combatTime(spanMs / 2)}</span>
        <span>{combatTime(spanMs)}</span>
      </div>
    </section>
  );
}
