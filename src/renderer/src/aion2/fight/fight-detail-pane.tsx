import { Star } from 'lucide-react';
import { type ReactNode, type RefObject, useMemo, useRef, useState } from 'react';
import { getSafeUserFacingErrorMessage } from '@/lib/error-message-utils';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { FightFocus, MeterFight } from '@/shared/fights/aion2-fight-entries';
import { Tip } from '../../ui/flat/tooltip';
import { usePassingState } from '../../ui/hooks/use-passing-state';
import { calendarDateTime } from '../../ui/time';
import { type CombatBridge, useCombatBridge } from '../history/combat-bridge';
import { COMBAT_ACTION_QUIET, FightNote } from '../history/combat-workspace-parts';
import { ScopeBadge } from '../history/fight-badges';
import { downloadFight } from '../history/fight-export';
import { drawn, fightImageName, imageEncounter, shownArea } from '../history/fight-image';
import { OutcomeBadge, TargetName } from '../history/fight-labels';
import { fightSummaryText } from '../history/fight-summary-text';
import { type FightRun, fightOutcome, type RunPull } from '../history/runs/dungeon-runs';
import { useWholeFight } from '../history/whole-fight';
import { FightComparison } from './comparison/fight-comparison';
import type { DownloadState } from './downloaded-fight';
import { FightDetailTabs } from './fight-detail-tabs';
import { PictureHeading, PictureStage } from './fight-picture';

const COPIED_MS = 2000;
const SHORT_MS = 1000;

interface DownloadNoteProps {
  state: DownloadState;
  onRetry: () => void;
}

function DownloadNote({ state, onRetry }: DownloadNoteProps) {
  if (state === 'ready') return null;
  if (state === 'failed') {
    return (
      <FightNote status warning>
        Could not load saved fight detail.{' '}
        <button type="button" onClick={onRetry} className={COMBAT_ACTION_QUIET}>
          Retry
        </button>
      </FightNote>
    );
  }
  return (
    <FightNote status>
      {state === 'loading'
        ? 'Loading saved fight detail…'
        : 'Detailed statistics are unavailable for this backup.'}
    </FightNote>
  );
}

type ImageState =
  | { state: 'idle' | 'saving' }
  | { state: 'saved'; encounter: string; file: string }
  | { state: 'failed'; encounter: string; message: string };

/** Saves what the pane shows of a fight as a picture, in the form that is meant to be shared. */
function useFightImage(
  area: RefObject<HTMLElement | null>,
  fight: MeterFight,
  catalog: CombatCatalog | null,
) {
  const { saveAion2FightImage, showAion2FightImage } = useCombatBridge();
  const [image, setImage] = useState<ImageState>({ state: 'idle' });
  const encounter = imageEncounter(fight);

  async function capture(saveImage: NonNullable<CombatBridge['saveAion2FightImage']>) {
    setImage({ state: 'saving' });
    await drawn();
    const picture = area.current;
    if (!picture) throw new Error('The fight is not on screen.');
    if (picture.dataset.fightImage !== encounter) return setImage({ state: 'idle' });
    const { file } = await saveImage(shownArea(picture), fightImageName(fight, catalog));
    setImage({ state: 'saved', encounter, file });
  }

  function failWith(fallback: string) {
    return (failure: unknown) => {
      const message = getSafeUserFacingErrorMessage(failure, fallback);
      setImage({ state: 'failed', encounter, message });
    };
  }

  return {
    image,
    encounter,
    save:
      saveAion2FightImage &&
      (() =>
        void capture(saveAion2FightImage).catch(failWith('Could not save the image. Try again.'))),
    show:
      showAion2FightImage &&
      ((file: string) =>
        void showAion2FightImage(file).catch(failWith('Could not show the image.'))),
  };
}

type FightImage = ReturnType<typeof useFightImage>;

function ImageStatus({ image, encounter, show }: FightImage) {
  const own = 'encounter' in image && image.encounter === encounter ? image : null;
  return (
    <p role="status" className={own ? 'text-muted text-xs' : 'sr-only'}>
      {own?.state === 'saved' && (
        <>
          Saved {own.file} in Pictures › Brevane.{' '}
          {show && (
            <button type="button" onClick={() => show(own.file)} className={COMBAT_ACTION_QUIET}>
              Show in folder
            </button>
          )}
        </>
      )}
      {own?.state === 'failed' && <span className="text-warning">{own.message}</span>}
    </p>
  );
}

const COPY_LABELS = {
  idle: 'Copy summary',
  copied: 'Copied',
  failed: 'Could not copy',
} as const;

function CopySummary({ fight, catalog }: { fight: MeterFight; catalog: CombatCatalog | null }) {
  const [outcome, show] = usePassingState<keyof typeof COPY_LABELS>('idle');

  async function copy() {
    await navigator.clipboard.writeText(fightSummaryText(fight, catalog)).then(
      () => show('copied', COPIED_MS),
      () => show('failed', COPIED_MS),
    );
  }

  return (
    <Tip content="Copy the fight and each player's damage as text, ready to paste in a chat">
      <button type="button" onClick={copy} className={COMBAT_ACTION_QUIET}>
        {COPY_LABELS[outcome]}
      </button>
    </Tip>
  );
}

function timeLine({ live, startedAt }: MeterFight, pull: RunPull | undefined) {
  const started = startedAt === null ? 'Time unknown' : calendarDateTime(startedAt);
  const tries = pull?.outcome && (pull.tries ?? 0) > 1 ? pull : null;
  return [
    live ? 'In progress' : started,
    ...(tries ? [`try ${tries.attempt} of ${tries.tries}`] : []),
  ].join(' · ');
}

function QualityNote({ cutShort, partial }: MeterFight) {
  if (cutShort) {
    return (
      <FightNote warning>
        The app closed during this fight. It was saved up to that point, so the end is missing.
      </FightNote>
    );
  }
  if (!partial) return null;
  return <FightNote warning>Some damage may be missing, so these totals may be partial.</FightNote>;
}

interface FightDetailProps {
  fight: MeterFight;
  catalog: CombatCatalog | null;
  /** Buttons before those that every fight has. */
  actions?: ReactNode;
  endActions?: ReactNode;
  /** Notes under the fight's heading. */
  children?: ReactNode;
  focus?: FightFocus | null;
  sequence: number;
  comparisonFights: readonly MeterFight[];
  /** The dungeon run that the fight belongs to. */
  run?: FightRun | null;
  onOpenRun?: (run: FightRun) => void;
}

/** One fight, with everything that can be done with it. */
export function FightDetail({
  fight,
  catalog,
  actions,
  endActions,
  children,
  focus,
  sequence,
  comparisonFights,
  run = null,
  onOpenRun,
}: FightDetailProps) {
  const { shown, state, retry } = useWholeFight(fight);
  const area = useRef<HTMLDivElement>(null);
  const images = useFightImage(area, shown, catalog);
  const saving = images.image.state === 'saving';
  const pull = run?.pulls.find((one) => one.fight.sourceKey === fight.sourceKey);
  const { live, durationMs } = shown;

  // While another fight runs, this pane is drawn every second, and the tabs have much to draw.
  const tabs = useMemo(
    () => (
      <FightDetailTabs
        fight={shown}
        catalog={catalog}
        focus={focus}
        sequence={sequence}
        capturing={saving}
        replayable
        comparison={<FightComparison fight={shown} fights={comparisonFights} catalog={catalog} />}
      />
    ),
    [shown, catalog, focus, sequence, saving, comparisonFights],
  );

  return (
    <div className="flex min-w-0 flex-col gap-3">
      {/* Its buttons act on this fight: those of the next one are others. */}
      <section key={fight.sourceKey} aria-label="About the fight" className="flex flex-col gap-1">
        <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <ScopeBadge fight={fight} />
          {fight.favorite && (
            <Star
              role="img"
              aria-label="Favorited"
              className="size-3.5 shrink-0 fill-current text-warning"
            />
          )}
          <h2 className="flex min-w-0 items-center gap-2 font-semibold text-base">
            <TargetName catalog={catalog} target={{ templateCode: fight.targetCode }} />
            <OutcomeBadge
              outcome={fightOutcome(fight, catalog)}
              attempt={pull?.boss ? pull.attempt : null}
            />
          </h2>
          <span className="text-muted text-xs tabular-nums">{timeLine(fight, pull)}</span>
          {run && onOpenRun && (
            <Tip content="Open the whole run">
              <button
                type="button"
                onClick={() => onOpenRun(run)}
                className="text-primary text-xs hover:underline"
              >
                {[run.dungeon.name, run.dungeon.difficulty, 'run'].filter(Boolean).join(' ')}
              </button>
            </Tip>
          )}
          <div className="ml-auto flex flex-wrap items-center gap-0.5">
            {actions}
            <CopySummary fight={shown} catalog={catalog} />
            {images.save && (
              <Tip
                content={`Save the fight summary${shown.scope === 'party' ? ', party ranking' : ''} and the open tab as a PNG in Pictures, ready to share`}
              >
                <button
                  type="button"
                  disabled={saving}
                  onClick={images.save}
                  className={COMBAT_ACTION_QUIET}
                >
                  {saving ? 'Saving…' : 'Save image'}
                </button>
              </Tip>
            )}
            <Tip
              content={
                live
                  ? 'Finish this fight before exporting'
                  : 'Save the observed fight statistics as JSON'
              }
            >
              <button
                type="button"
                disabled={live || state === 'loading' || state === 'failed'}
                onClick={() => downloadFight(shown)}
                className={COMBAT_ACTION_QUIET}
              >
                Export fight
              </button>
            </Tip>
            {endActions}
          </div>
        </div>
        {children}
        <ImageStatus {...images} />
        <QualityNote {...shown} />
        {durationMs > 0 && durationMs < SHORT_MS && (
          <FightNote>Short burst. DPS can swing a lot.</FightNote>
        )}
      </section>
      <DownloadNote state={state} onRetry={retry} />
      <PictureStage
        area={area}
        encounter={images.encounter}
        wide={shown.scope === 'party' && shown.detail !== null}
        taking={saving}
      >
        {saving && <PictureHeading fight={shown} catalog={catalog} />}
        {tabs}
      </PictureStage>
    </div>
  );
}
