import { type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react';
import type { CombatInterval } from '@/lib/aion2-combat/intervals';
import { bossDungeon, bossDungeonLabel } from '@/shared/aion2-combat/dungeons';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { BrandMark } from '../../ui/brand-mark';
import { cn } from '../../ui/cn';
import { followSize } from '../../ui/hooks/follow-size';
import { TONE_BADGE_CLASS, type Tone } from '../../ui/status-badge';
import { calendarDateTime } from '../../ui/time';
import type { FightActor } from '../history/fight-actors';
import { OUTCOME } from '../history/fight-labels';
import { fightOutcome } from '../history/runs/dungeon-runs';
import { ClassIcon } from '../meter/class-icon';
import { targetLabel } from '../meter/combat-labels';
import { combatTime } from '../meter/frames/combat-time';
import { fightFigures } from './fight-figures';
import { HeadlineNumbers } from './fight-view-pieces';

/** On a large window a picture gets finer, up to this. */
const LARGEST_SCALE = 2;

/** A picture shows what was chosen, not what could be. */
const WITHOUT_CONTROLS =
  '[&_:is([role=tablist],[role=radiogroup],details:not([open]),label:has(>input),button[aria-expanded],button[aria-pressed=false],thead_svg,summary_svg)]:hidden [&_select]:h-auto [&_select]:border-0 [&_select]:bg-none! [&_select]:bg-transparent [&_select]:px-0';

/** Of what is listed by the hundred, the beginning says enough. */
const SHORT_LISTS = '[&_tr:nth-child(n+25)]:hidden';

interface PictureStageProps {
  /** Where the picture is taken from. */
  area: RefObject<HTMLDivElement | null>;
  /** Tells whose picture it is. */
  encounter: string;
  /** It shows the party beside a player. */
  wide: boolean;
  /** A picture is being taken. */
  taking: boolean;
  children: ReactNode;
}

/**
 * Holds what a picture of a fight shows. While one is taken, that lies over the whole window, as
 * large as it can be there: nothing is cut off, and what is open keeps its state.
 */
export function PictureStage({ area, encounter, wide, taking, children }: PictureStageProps) {
  const stage = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const picture = area.current;
    if (!taking || !picture) return;
    stage.current?.showPopover();
    function fill() {
      const { offsetWidth: width, offsetHeight: height } = picture!;
      const room = Math.min(window.innerWidth / width, window.innerHeight / height);
      const scale = Math.min(room, LARGEST_SCALE);
      const middle = [window.innerWidth - width * scale, window.innerHeight - height * scale];
      picture!.style.scale = String(scale);
      // On whole pixels, so that nothing beside it gets into the picture.
      picture!.style.translate = middle.map((space) => `${Math.round(space / 2)}px`).join(' ');
    }
    const stop = followSize(picture, fill);
    fill();
    return () => {
      stop();
      picture.style.scale = '';
      picture.style.translate = '';
    };
  }, [area, taking]);

  return (
    <section
      ref={stage}
      popover={taking ? 'manual' : undefined}
      className={cn(
        taking &&
          'pointer-events-none fixed inset-0 size-full max-h-none max-w-none overflow-hidden bg-deep text-foreground text-shadow-none',
      )}
    >
      <div
        ref={area}
        data-fight-image={encounter}
        data-picture={taking ? '' : undefined}
        className={
          taking
            ? cn(
                wide ? 'w-280' : 'w-200',
                'origin-top-left **:animate-none! **:transition-none! bg-[radial-gradient(60rem_22rem_at_0_0,rgb(from_var(--color-primary)_r_g_b/0.2),transparent)] p-9',
                WITHOUT_CONTROLS,
                SHORT_LISTS,
              )
            : '-m-2 p-2'
        }
      >
        {children}
      </div>
    </section>
  );
}

interface PictureHeadingProps {
  fight: MeterFight;
  catalog: CombatCatalog | null;
}

/** What a picture of a fight says first: whom the party met, how it ended and how well it did. */
export function PictureHeading({ fight, catalog }: PictureHeadingProps) {
  const { targetCode, startedAt, scope, durationMs, live } = fight;
  const target = targetLabel(catalog, { templateCode: targetCode });
  const outcome = fightOutcome(fight, catalog);
  const dungeon = bossDungeon(targetCode);
  return (
    <header className="mb-7 flex items-start gap-8">
      <div className="grid min-w-0 flex-1 gap-1.5">
        <h2 className="text-balance font-bold font-display text-4xl">
          {targetCode === null ? (scope === 'party' ? 'Party damage' : 'Own damage') : target.name}
          {outcome && (
            <PictureBadge tone={OUTCOME[outcome].tone}>{OUTCOME[outcome].label}</PictureBadge>
          )}
        </h2>
        <p className="text-muted text-sm">
          {[
            combatTime(durationMs),
            live && 'in progress',
            dungeon && bossDungeonLabel(dungeon),
            startedAt !== null && calendarDateTime(startedAt),
          ]
            .filter(Boolean)
            .join(' · ')}
        </p>
      </div>
      <p className="flex h-12 items-center gap-2.5 font-bold font-display text-xl">
        <BrandMark className="size-7" />
        Brevane
      </p>
    </header>
  );
}

function PictureBadge({ tone, children }: { tone: Tone; children: ReactNode }) {
  return (
    <span
      className={cn(
        'ml-4 inline-block rounded-lg px-3 align-middle font-semibold text-lg tracking-normal',
        TONE_BADGE_CLASS[tone],
      )}
    >
      {children}
    </span>
  );
}

const lowerCase = (text: string) => text.toLowerCase();

interface PictureFiguresProps extends PictureHeadingProps {
  /** The part of the fight that is shown. */
  interval?: CombatInterval | null;
}

/** What all did together, above their ranking. */
export function PictureFigures({ fight, catalog, interval }: PictureFiguresProps) {
  const [, ...figures] = fightFigures(fight, catalog, interval, '');
  return (
    <>
      {fight.scope === 'party' && <h3 className="font-display font-semibold text-lg">Party</h3>}
      <HeadlineNumbers
        label="Fight statistics"
        metrics={figures
          .slice(0, fight.detail ? 3 : 2)
          .map(({ label, value }) => ({ label: label.replace(/^\w(?=[a-z])/, lowerCase), value }))}
      />
    </>
  );
}

interface PictureSubjectProps {
  /** What is shown. */
  label: string;
  /** Whose it is. */
  player?: FightActor;
  /** The part of the fight that it is about. */
  children?: ReactNode;
}

/** Says what stands beside the ranking, in place of the tabs and of the choice of a player. */
export function PictureSubject({ label, player, children }: PictureSubjectProps) {
  return (
    <h3 className="flex items-center gap-2 font-display font-semibold text-lg">
      {player && (
        <>
          <ClassIcon classId={player.classId} className="size-5" />
          <span className="truncate">{player.name}</span>
          <span className="text-faint">·</span>
        </>
      )}
      <span className={player ? 'text-muted' : undefined}>{label}</span>
      <span className="ml-auto font-normal text-muted text-sm tabular-nums">{children}</span>
    </h3>
  );
}
