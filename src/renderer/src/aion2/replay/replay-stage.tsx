/*
 * Lays out the replay: the map, the party with health and damage, and the list of moments. One set
 * of scenes is shared by the map and the party, so both show the same frame. Values that change
 * all the time are written to their elements by refs, and React renders the party anew when its
 * ranking changes. The moments follow the replay by themselves and seek in it when one is clicked.
 */
import { Skull } from 'lucide-react';
import { memo, type ReactNode, useMemo, useState } from 'react';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { useMeterPreferences } from '../../hud/use-meter-preferences';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { localeNumber } from '../../ui/locale';
import { combatTime } from '../meter/frames/combat-time';
import { meterClass } from '../meter/meter-classes';
import { meterFigure } from '../meter/meter-numbers';
import type { FightReplay } from './fight-replay';
import { ReplayMap, type Who } from './replay-arena';
import type { ArenaBounds, ReplayEvent } from './replay-frame';
import { HealthBar, healthText, SceneText, useScene } from './replay-health';
import {
  createReplayScenes,
  type ReplayScene,
  type ReplayScenes,
  writeAttribute,
  writeText,
} from './replay-scenes';
import { useReplay } from './use-replay';

interface ReplayStageProps {
  detail: CombatDetail;
  arena: ArenaBounds;
  /**
   * Must be in the order of time, as the list marks what is past by index.
   */
  events: readonly ReplayEvent[];
  who: Who;
  replay: FightReplay;
}

/** The fight on a map, with everybody's health and what happened. */
export function ReplayStage({ detail, arena, events, who, replay }: ReplayStageProps) {
  // The scenes hold the subscriptions and the measured width of the map, so they have to survive a
  // render. A new detail, arena or replay needs new ones, since the old would go on computing
  // frames from what they were created with.
  const scenes = useMemo(() => createReplayScenes(detail, arena, replay), [detail, arena, replay]);
  return (
    <div className="@container">
      <div className="grid @min-[560px]:grid-cols-[minmax(0,36rem)_14rem] gap-4">
        <ReplayMap detail={detail} arena={arena} who={who} replay={replay} scenes={scenes} />
        <div className="grid min-w-0 content-start gap-4">
          <Party who={who} scenes={scenes} />
          <Moments events={events} replay={replay} />
        </div>
      </div>
    </div>
  );
}

function SectionHead({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <div className="flex h-6 items-center justify-between gap-2 text-faint text-xs">
      <h3 className="font-semibold text-foreground">{title}</h3>
      {children}
    </div>
  );
}

interface PartyProps {
  who: Who;
  scenes: ReplayScenes;
}

/**
 * Lists the players by damage so far. The component depends on the scene just for their order; the
 * figures in each row are kept up to date by refs.
 */
function Party({ who, scenes }: PartyProps) {
  const { numbers } = useMeterPreferences().preferences;
  // The order is joined into one string because a new array would differ with each scene even if
  // the ranking were the same. This needs keys without spaces. The sort works on a copy, as the
  // frame is shared with other readers, and players with equal damage keep the order of the frame.
  const ranked = useScene(scenes, ({ frame }) =>
    frame.damage
      .toSorted((one, other) => other.damage - one.damage)
      .map(({ key }) => key)
      .join(' '),
  );
  return (
    <section aria-label="Party" className="grid gap-1">
      <SectionHead title="Party">HP · damage so far</SectionHead>
      <ol className="grid gap-1.5">
        {ranked
          .split(' ')
          .filter(Boolean)
          .map((key) => {
            const { name, classId, own } = who(key);
            // May be missing, in which case the row goes without an icon.
            const known = meterClass(classId);
            // Gives undefined for a player without a health record and null before their first
            // reading; both are shown as unknown.
            const healthOf = ({ frame }: ReplayScene) =>
              frame.health.find((one) => one.key === key)?.health;
            // Serves the tooltip as well as the description for screen readers, so the two can't
            // drift apart. The maximum is worded as the most read, not as the player's true
            // maximum.
            const hint = (scene: ReplayScene) => {
              const health = healthOf(scene);
              if (!health) return 'No health read for them yet';
              return `${localeNumber(health.value)} HP, of the most read for them in this fight (${localeNumber(health.max)})`;
            };
            return (
              <li key={key} className="grid gap-1">
                <Tip content={<SceneText scenes={scenes} read={hint} />}>
                  <div
                    // biome-ignore lint/a11y/noNoninteractiveTabindex: its tooltip is there for the keyboard too.
                    tabIndex={0}
                    ref={scenes.draw<HTMLDivElement>((row, scene) => {
                      // One attribute on the row drives the dimmed name, the red text and the
                      // skull through CSS, without rendering the row again. Unknown health leaves
                      // it off.
                      row.toggleAttribute('data-down', healthOf(scene)?.value === 0);
                      writeAttribute(row, 'aria-description', hint(scene));
                    })}
                    className="group/row flex min-w-0 items-center gap-1.5 rounded-sm text-xs"
                  >
                    {known && (
                      <img src={known.icon} alt={known.label} className="size-3.5 opacity-80" />
                    )}
                    <span
                      className={cn(
                        'truncate font-medium group-data-down/row:opacity-50',
                        own && 'text-accent-foreground',
                      )}
                    >
                      {name}
                    </span>
                    <span className="ml-auto flex shrink-0 items-center gap-1 text-muted group-data-down/row:text-destructive">
                      <Skull
                        aria-hidden="true"
                        className="hidden size-3 group-data-down/row:block"
                      />
                      <span
                        ref={scenes.draw((text, scene) =>
                          writeText(text, healthText(healthOf(scene))),
                        )}
                      />
                    </span>
                    <span
                      ref={scenes.draw((text, { frame }) => {
                        // Somebody missing from the frame's damage is shown with zero.
                        const dealt = frame.damage.find((one) => one.key === key)?.damage ?? 0;
                        writeText(text, meterFigure(dealt, numbers));
                      })}
                      className="min-w-12 shrink-0 text-right font-semibold tabular-nums"
                    />
                  </div>
                </Tip>
                <HealthBar scenes={scenes} read={healthOf} />
              </li>
            );
          })}
      </ol>
    </section>
  );
}

/**
 * Shows the events as a list in which the current one is marked. Changes of a boss's aim are
 * hidden at first, and the button to show them appears just when there are some.
 */
function Moments({ events, replay }: Pick<ReplayStageProps, 'events' | 'replay'>) {
  const [aims, setAims] = useState(false);
  // Both the index of the current moment and the rows are taken from this list, so they stay in
  // step when the aims are switched on or off.
  const listed = useMemo(
    () => (aims ? events : events.filter(({ kind }) => kind !== 'aim')),
    [events, aims],
  );
  // The position is in seconds, the events are in milliseconds. Of several events at the same time
  // the last is current: with three at 1000 ms at the top of the list, the index is 2 and the
  // first two count as past. Before the first event it is -1, so no row is past or current.
  const current = useReplay(replay, ({ position }) => {
    const atMs = position() * 1000;
    return listed.findLastIndex((event) => event.atMs <= atMs);
  });
  return (
    <section aria-label="Moments" className="grid min-w-0 gap-1">
      <SectionHead title="Moments">
        {events.some(({ kind }) => kind === 'aim') && (
          <Tip content="List each time the boss's hits moved to another player">
            <button
              type="button"
              aria-pressed={aims}
              onClick={() => setAims(!aims)}
              className={cn(
                'h-6 rounded-md px-1.5 transition-colors hover:text-foreground',
                aims ? 'bg-active text-foreground' : 'text-muted',
              )}
            >
              Boss hits
            </button>
          </Tip>
        )}
      </SectionHead>
      {listed.length === 0 ? (
        <p className="text-muted text-xs">Nothing happened to note.</p>
      ) : (
        <ol className="max-h-64 overflow-y-auto in-data-picture:max-h-none in-data-picture:*:nth-[n+10]:hidden">
          {listed.map((event, place) => (
            <Moment
              key={place}
              event={event}
              past={place <= current}
              current={place === current}
              onSeek={replay.seek}
            />
          ))}
        </ol>
      )}
    </section>
  );
}

interface MomentProps {
  event: ReplayEvent;
  /**
   * Also true for the current moment itself.
   */
  past: boolean;
  current: boolean;
  /**
   * Takes seconds, so a moment at 2500 ms seeks to 2.5.
   */
  onSeek: (seconds: number) => void;
}

/**
 * Memoised so that moving on to the next moment renders the few rows whose flags change, not the
 * whole list. That works as long as the event objects and `onSeek` stay the same between renders,
 * so an inline function passed for it would undo it.
 */
const Moment = memo(function Moment({ event, past, current, onSeek }: MomentProps) {
  // Aims stay faint even when past, and a past death is coloured, so the weightier moments stand
  // out.
  const { atMs, kind, text } = event;
  return (
    <li>
      <button
        type="button"
        aria-current={current || undefined}
        onClick={() => onSeek(atMs / 1000)}
        className={cn(
          'flex w-full items-baseline gap-2 border-l-2 px-2 py-1 text-left text-xs -outline-offset-2 transition-colors hover:bg-control-hover',
          past && kind !== 'aim' ? 'text-foreground' : 'text-faint',
          current ? 'border-primary bg-control' : 'border-transparent',
        )}
      >
        <span className="w-10 shrink-0 text-muted tabular-nums">{combatTime(atMs)}</span>
        <span className={cn('min-w-0', past && kind === 'death' && 'text-destructive')}>
          {text}
        </span>
      </button>
    </li>
  );
});
