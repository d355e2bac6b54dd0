import { Play } from 'lucide-react';
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { type CombatInterval, combatInterval, observedSeconds } from '@/lib/aion2-combat/intervals';
import { defaultActorKey } from '@/shared/aion2-combat/fight-subjects';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import {
  type FightFocus,
  focusedFight,
  type MeterFight,
  type MeterRow,
} from '@/shared/fights/aion2-fight-entries';
import { useMeterPreferences } from '../../hud/use-meter-preferences';
import { cn } from '../../ui/cn';
import { Button } from '../../ui/flat/button';
import { SectionSkeleton, Skeleton } from '../../ui/flat/skeleton';
import { Tip } from '../../ui/flat/tooltip';
import { PlaceholderContext } from '../../ui/loaded-when-shown';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../../ui/raised/tabs';
import { COMBAT_TABS } from '../history/combat-workspace-parts';
import { fightActors, topHealer } from '../history/fight-actors';
import { secondText } from '../meter/frames/combat-time';
import { DamageRanking } from '../meter/ranking/damage-ranking';
import { FightReplayBar, ReplayClock, ReplayMoment } from '../replay/fight-replay-bar';
import { useFightReplay } from '../replay/use-fight-replay';
import { CombatTimeWindow } from './combat-time-window';
import { truncationNotice } from './detail-readings';
import { useFightMemory } from './fight-detail-memory';
import { PictureFigures, PictureSubject } from './fight-picture';
import { FightStatistics } from './fight-statistics';
import { detailTab, TABS } from './fight-tabs';
import { EmptyTab } from './fight-view-pieces';
import { PlayerChips } from './player-chips';
import { PlayerHero } from './player-hero';
import { coversFight, windowRanking } from './window-ranking';

interface FightDetailTabsProps {
  fight: MeterFight;
  catalog: CombatCatalog | null;
  /** A fight that is asked for, with the tab and the player to open. */
  focus?: FightFocus | null;
  /** Another number is another request. */
  sequence?: number;
  /** What the Compare tab shows. */
  comparison?: ReactNode;
  /** An image of the fight is being taken. */
  capturing?: boolean;
  /** The fight may be played back. */
  replayable?: boolean;
  children?: ReactNode;
}

/** The body of a fight's detail: its ranking, its players and everything that was seen of them. */
export function FightDetailTabs({ children, ...shown }: FightDetailTabsProps) {
  const { fight, catalog, focus, sequence = 0, capturing } = shown;
  const asked = focusedFight([fight], focus) ? focus : null;
  const [tab, setTab] = useState<string>(detailTab(asked?.tab));
  const [chosen, choose] = useFightMemory(fight, asked?.actorKey);
  const [picked, pickInterval] = useFightMemory<CombatInterval>(fight);
  const [answered, setAnswered] = useState(sequence);
  if (answered !== sequence) {
    setAnswered(sequence);
    setTab(detailTab(asked?.tab));
    choose(asked?.actorKey ?? null);
  }

  if (!fight.detail) {
    return (
      <div className="grid grid-cols-1 gap-4">
        {capturing ? (
          <PictureFigures fight={fight} catalog={catalog} />
        ) : (
          <FightStatistics fight={fight} catalog={catalog} compact />
        )}
        <FightRanking fight={fight} rows={fight.members} basis={fight.sourceKey} />
        {!capturing && <MissingDetail key={fight.startedAt} fight={fight} />}
        {children}
      </div>
    );
  }
  return (
    <div className={capturing ? 'flex items-start gap-9' : 'grid grid-cols-1 gap-4'}>
      <FightAnalysis
        {...shown}
        detail={fight.detail}
        tab={tab}
        onTab={setTab}
        chosen={chosen}
        onChoose={choose}
        picked={picked}
        onPickInterval={pickInterval}
      />
      {children}
    </div>
  );
}

function missingDetail({ hasDetail, inspection, live }: MeterFight) {
  if (inspection) return 'Saved detail will appear when this fight is read.';
  if (hasDetail) return 'Saved detail will appear when the account copy is loaded.';
  if (live) return 'Skill detail is not available for this fight yet.';
  return 'No detailed statistics were saved for this fight.';
}

/** A collector tells of the skills every few seconds: who has just come to a fight has yet to hear. */
const FIRST_DETAIL_MS = 5000;
const AWAITED_SKILLS = [1, 2, 3, 4, 5];

function MissingDetail({ fight }: { fight: MeterFight }) {
  const reason = missingDetail(fight);
  const [seenFromMs] = useState(fight.durationMs);
  if (!fight.live || fight.durationMs - seenFromMs > FIRST_DETAIL_MS) {
    return <p className="text-muted text-sm">{reason}</p>;
  }
  return (
    <div role="status" aria-label={reason} className="grid gap-px">
      {AWAITED_SKILLS.map((row) => (
        <Skeleton key={row} className="h-7" />
      ))}
    </div>
  );
}

interface FightRankingProps {
  fight: MeterFight;
  rows: MeterRow[];
  /** Names what is ranked. */
  basis: string;
  onSelect?: (key: string) => void;
  still?: boolean;
}

function FightRanking({ fight, rows, basis, onSelect, still }: FightRankingProps) {
  const { numbers } = useMeterPreferences().preferences;
  return (
    <DamageRanking
      members={rows}
      scope={fight.scope}
      basis={basis}
      numbers={numbers}
      onSelect={onSelect}
      still={still}
    />
  );
}

/** Compare can be asked for where it isn't offered. */
function openedTab(tab: string) {
  const shown = TABS.find(({ value, view }) => value === tab && (view || value === 'compare'));
  return shown ?? TABS[0]!;
}

/** Where there is no room for all tabs, those beside the open one come within reach of the mouse. */
function useTabInReach(row: RefObject<HTMLElement | null>, tab: string) {
  useEffect(() => {
    const area = row.current?.getBoundingClientRect();
    const open = row.current?.querySelector(`[data-tab="${tab}"]`)?.getBoundingClientRect();
    if (!area || !open) return;
    row.current?.scrollBy({ left: open.left + open.width / 2 - area.left - area.width / 2 });
  }, [row, tab]);
}

interface FightAnalysisProps extends Omit<FightDetailTabsProps, 'children'> {
  detail: CombatDetail;
  tab: string;
  onTab: (tab: string) => void;
  chosen: string | null;
  onChoose: (key: string) => void;
  picked: CombatInterval | null;
  onPickInterval: (interval: CombatInterval | null) => void;
}

function FightAnalysis({
  fight,
  catalog,
  comparison = null,
  capturing = false,
  replayable = false,
  detail,
  tab,
  onTab,
  chosen,
  onChoose,
  picked,
  onPickInterval,
}: FightAnalysisProps) {
  const { sourceKey, scope, live, members } = fight;
  const { value: open, label, ranged, replayed, partyWide, view } = openedTab(tab);
  const tabList = useRef<HTMLDivElement>(null);
  useTabInReach(tabList, open);
  const replayButton = useRef<HTMLButtonElement>(null);

  const actorOf = (key: string | null) => detail.actors.find((actor) => actor.key === key) ?? null;
  const chosenKey = actorOf(chosen)?.key ?? null;
  const actorKey = chosenKey ?? defaultActorKey(detail, members);
  const actor = actorOf(actorKey);
  const marked = open === 'healing' ? (chosenKey ?? topHealer(fight, detail)) : actorKey;
  const whole = { start: 0, end: observedSeconds(detail) };
  const interval = combatInterval(detail, picked ?? whole);
  const notice = truncationNotice(detail);

  const offersReplay = replayable && !live;
  const moves = offersReplay && (detail.replay?.positions.length ?? 0) > 0;
  const { replay, play, exit } = useFightReplay(fight, {
    detail,
    offered: offersReplay,
    needed: moves && open === 'replay',
  });
  const offered = TABS.filter((entry) => {
    if (entry.value === 'compare') return comparison !== null;
    return entry.view && (entry.value !== 'replay' || moves);
  });

  function openPlayer(key: string) {
    if (!actorOf(key)) return;
    onChoose(key);
    onTab('skills');
  }

  function exitReplay() {
    flushSync(exit);
    const selected = () => tabList.current?.querySelector<HTMLElement>('[aria-selected="true"]');
    (replayButton.current ?? selected())?.focus({ preventScroll: true });
  }

  function ranking(window: CombatInterval | null, basis: string, still = false) {
    return (
      <FightRanking
        fight={fight}
        rows={windowRanking(fight, detail, window)}
        basis={`${sourceKey}:${basis}`}
        onSelect={openPlayer}
        still={still}
      />
    );
  }

  function shownRanking() {
    if (!ranged) return ranking(null, 'fight');
    if (!replay) return ranking(interval, `${interval.start}-${interval.end}`);
    return (
      <ReplayMoment replay={replay}>
        {(moment) => ranking(moment.interval, 'replay', moment.playing)}
      </ReplayMoment>
    );
  }

  function statistics() {
    if (!ranged) return <FightStatistics fight={fight} catalog={catalog} compact />;
    if (replay) {
      return (
        <ReplayMoment replay={replay}>
          {(moment) => (
            <FightStatistics
              fight={fight}
              catalog={catalog}
              interval={moment.interval}
              rangeNote="So far"
              healthAtMs={moment.interval.end * 1000}
            />
          )}
        </ReplayMoment>
      );
    }
    return (
      <>
        <FightStatistics fight={fight} catalog={catalog} interval={interval} />
        <CombatTimeWindow
          detail={detail}
          interval={interval}
          onChange={onPickInterval}
          onReset={() => onPickInterval(null)}
          action={
            open === 'timeline' &&
            offersReplay && (
              <Button ref={replayButton} size="sm" onClick={play}>
                <Play aria-hidden="true" className="size-3 fill-current" />
                Replay
              </Button>
            )
          }
        />
      </>
    );
  }

  function content() {
    if (open === 'compare') return comparison ?? <NothingToCompare />;
    if (!replay || !replayed) return contentAt(interval);
    return <ReplayMoment replay={replay}>{(moment) => contentAt(moment.interval)}</ReplayMoment>;
  }

  function contentAt(window: CombatInterval) {
    const shown = view?.({
      fight,
      detail,
      catalog,
      actor,
      chosenKey,
      onSelectActor: onChoose,
      interval: window,
      onSelectInterval: replay ? ({ end }) => replay.seek(end) : onPickInterval,
      replay,
      onReplay: play,
    });
    return shown ?? <p className="text-muted text-sm">No skill detail for this player.</p>;
  }

  const part = replay ? { start: 0, end: replay.second() } : interval;
  /** What a picture names, since nothing else in it does. */
  const seen = ranged && !coversFight(detail, part) ? part : null;

  return (
    <>
      <div className={capturing ? 'grid w-100 shrink-0 gap-4 empty:hidden' : 'contents'}>
        {capturing && scope === 'party' && (
          <PictureFigures fight={fight} catalog={catalog} interval={seen} />
        )}
        {scope === 'party' && (ranged || open === 'skills' || capturing) && shownRanking()}
      </div>
      <div className={capturing ? 'grid min-w-0 flex-1 gap-4' : 'contents'}>
        {capturing && (
          <PictureSubject
            label={label}
            player={fightActors(fight, detail).find(({ key }) => key === marked && !partyWide)}
          >
            {open === 'replay' && replay && <ReplayClock replay={replay} />}
            {seen && `${secondText(seen.start)} to ${secondText(seen.end)}`}
          </PictureSubject>
        )}
        {detail.actors.length > 1 && !partyWide && !capturing && (
          <PlayerChips
            fight={fight}
            actors={fightActors(fight, detail)}
            selected={marked}
            onSelect={onChoose}
          />
        )}
        {/* These are of the whole fight, which a picture of a part of it couldn't tell. */}
        {actor && !partyWide && open !== 'healing' && !(capturing && seen) && (
          <PlayerHero fight={fight} detail={detail} actor={actor} />
        )}
        <Tabs value={open} onValueChange={(value) => onTab(String(value))} className="gap-4">
          <div className={capturing ? 'hidden' : 'contents'}>
            <div
              ref={tabList}
              className="overflow-x-auto border-b motion-safe:scroll-smooth mask-r-from-[calc(100%-2rem)] [scrollbar-width:none]"
            >
              <TabsList
                variant="segmented"
                aria-label="Fight analysis"
                className={cn(COMBAT_TABS, 'w-fit border-b-0 pr-8')}
              >
                {offered.map(({ value, label, title, count, empty }) => (
                  <Tip key={value} content={title}>
                    <TabsTrigger
                      value={value}
                      data-tab={value}
                      className={empty?.(detail) ? 'text-faint/85' : undefined}
                    >
                      {label}
                      <Count of={count?.(fight)} />
                    </TabsTrigger>
                  </Tip>
                ))}
              </TabsList>
            </div>
            {statistics()}
            {replay && (
              <FightReplayBar
                replay={replay}
                wholeFight={!ranged && open !== 'replay'}
                onExit={open === 'replay' ? undefined : exitReplay}
              />
            )}
          </div>
          {notice && <p className="text-warning text-xs">{notice}</p>}
          <TabsContent key={open} value={open} className="motion-safe:animate-rise">
            <PlaceholderContext value={<SectionSkeleton title={false} />}>
              {content()}
            </PlaceholderContext>
          </TabsContent>
        </Tabs>
      </div>
    </>
  );
}

function Count({ of: count }: { of: number | null | undefined }) {
  if (!count) return null;
  return <span className="rounded-full bg-raised px-1.5 text-2xs text-muted">{count}</span>;
}

function NothingToCompare() {
  return (
    <EmptyTab title="Nothing to compare here">
      Open this fight from Fight history to compare it with another saved fight against the same
      target.
    </EmptyTab>
  );
}
