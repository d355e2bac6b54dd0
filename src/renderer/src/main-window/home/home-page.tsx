import { CalendarDays } from 'lucide-react';
import type { ReactNode } from 'react';
import { type GameFeatures, type GamePresence, KNOWN_GAMES } from '@/shared/overlay/overlay';
import { ActivityPicture } from '../../activities/activity-picture';
import { ActivityResponsePicker } from '../../activities/activity-response-picker';
import { DashboardFacts } from '../../activities/dashboard-facts';
import { CharacterGlance } from '../../character/character-glance';
import {
  activityDayAndTime,
  type DashboardActivity,
  needsResponse,
} from '../../player/dashboard-utils';
import { useFollowedCharacter } from '../../player/followed-character';
import type { PlayerDashboard } from '../../player/use-player-dashboard';
import { CharacterAvatar } from '../../ui/character-avatar';
import { cn } from '../../ui/cn';
import { Button } from '../../ui/flat/button';
import { useNowMinute } from '../../ui/hooks/use-now';
import { Panel } from '../../ui/section';
import { TreasureChest } from '../../ui/treasure-chest';
import { FightCard } from './fight-card';
import { HomeSection, Tile } from './home-section';
import { TodayCard } from './today-card';
import { UpNext } from './up-next';

const ATTENTION_LIMIT = 3;

interface HomePageProps {
  dashboard: PlayerDashboard;
  /** All that the guild has ahead. */
  ahead: readonly DashboardActivity[];
  features: Pick<GameFeatures, 'damageMeter' | 'allowances'>;
  /** Null until known. */
  gamePresence: GamePresence | null;
  notices?: ReactNode;
  onOpenActivity: (activityId: string) => void;
  onOpenLoot: (kind: 'roll', id: string) => void;
  onOpenPlace: (place: 'activities' | 'combat' | 'overlay' | 'today') => void;
  onOpenCharacterSheet: () => void;
  /** The character is about to be admitted to a guild, so there is no need to recommend one. */
  guildPrompted?: boolean;
}

/** Two cards side by side, as high as each other. */
const ROW =
  'grid grid-cols-2 gap-5 [&>section>:last-child]:grow [&_dl>div]:justify-center [&_dl]:h-full';

const ordered = (activities: readonly DashboardActivity[]) =>
  activities.toSorted((one, other) => one.scheduledAt - other.scheduledAt);

/** The followed character's day. */
export function HomePage({
  dashboard,
  ahead,
  features,
  gamePresence,
  notices,
  onOpenActivity,
  onOpenLoot,
  onOpenPlace,
  onOpenCharacterSheet,
  guildPrompted = false,
}: HomePageProps) {
  const now = useNowMinute();
  const followed = useFollowedCharacter();
  const { character, activities, pendingRolls } = dashboard;
  const waiting = ordered(activities).filter((activity) => needsResponse(activity, now));
  const next = (from: readonly DashboardActivity[]) =>
    ordered(from).filter((activity) => !waiting.includes(activity) && activity.scheduledAt > now);
  const known = next(activities);
  // The few of the dashboard may all wait for an answer, and the guild still have more.
  const upcoming = known.length > 0 ? known : next(ahead);
  const gameRow = features.damageMeter || features.allowances;
  return (
    <div className="flex flex-col gap-5">
      {followed?.gameSlug === WOW_FOREVER ? (
        <CharacterGlance
          followed={followed}
          aside={<GamePill gameSlug={WOW_FOREVER} presence={gamePresence} />}
          onOpen={onOpenCharacterSheet}
        />
      ) : (
        <Header character={character} presence={gamePresence} />
      )}
      {/* What waits for an answer mustn't begin below the window's edge, nor move: a row that is drawn
          only once it is seen starts with a guessed height. */}
      <div className="flex flex-wrap gap-4 *:basis-full *:data-notice:grow *:data-notice:basis-84 empty:hidden **:data-row:[content-visibility:visible]">
        {notices}
      </div>
      <Attention
        waiting={waiting}
        rolls={pendingRolls}
        now={now}
        onOpenActivity={onOpenActivity}
        onOpenRoll={(id) => onOpenLoot('roll', id)}
        onOpenAll={() => onOpenPlace('activities')}
      />
      {gameRow && (
        <div className={cn(ROW, 'empty:hidden')}>
          {features.damageMeter && (
            <FightCard
              characterName={character.name}
              onOpenCombat={() => onOpenPlace('combat')}
              onOpenSetup={() => onOpenPlace('overlay')}
            />
          )}
          {features.allowances && <TodayCard onOpenToday={() => onOpenPlace('today')} />}
        </div>
      )}
      <div className={cn(ROW, !gameRow && 'min-h-37')}>
        {(character.guildId !== null || !guildPrompted) && (
          <UpNext
            dashboard={dashboard}
            activities={upcoming}
            now={now}
            className="only:col-span-full"
            onOpenActivity={onOpenActivity}
            onOpenActivities={() => onOpenPlace('activities')}
          />
        )}
        <DashboardFacts dashboard={dashboard} />
      </div>
    </div>
  );
}

const WOW_FOREVER = 'wow-forever';

function gameOf(gameSlug: string | null) {
  const game = KNOWN_GAMES.find(
    ({ gameSlugs }) => gameSlug !== null && gameSlugs.includes(gameSlug),
  );
  return game && { id: game.id, label: gameSlug === WOW_FOREVER ? 'WoW Forever' : game.label };
}

/** Whether the character's game runs; null while nobody can say. */
function isPlaying(gameSlug: string | null, presence: GamePresence | null): boolean | null {
  const game = gameOf(gameSlug);
  if (!game || !presence?.available) return null;
  if (gameSlug !== WOW_FOREVER) return presence.runningGameId === game.id;
  const { warcraftForever } = presence;
  return warcraftForever === 'unknown' ? null : warcraftForever === 'running';
}

type HeaderProps = { character: PlayerDashboard['character']; presence: GamePresence | null };

function Header({ character, presence }: HeaderProps) {
  const { name, gameSlug, guildName } = character;
  const game = gameOf(gameSlug)?.label;
  return (
    <header className="bv-card bv-lead flex items-center gap-4 rounded-2xl p-4">
      <CharacterAvatar name={name} className="size-16 rounded-xl font-display text-xl" />
      <div className="min-w-0 flex-1">
        <h2 className="truncate font-bold font-display text-2xl">{name}</h2>
        <p className="truncate text-muted text-sm">
          {[game, guildName].filter(Boolean).join(' · ') || 'No guild'}
        </p>
      </div>
      <GamePill gameSlug={gameSlug} presence={presence} />
    </header>
  );
}

type GamePillProps = { gameSlug: string | null; presence: GamePresence | null };

/** Keeps the width of its longer text, so that nothing moves when the game starts. */
function GamePill({ gameSlug, presence }: GamePillProps) {
  const game = gameOf(gameSlug)?.label;
  const playing = isPlaying(gameSlug, presence);
  if (!game || playing === null) return null;
  const texts = [
    { text: `Playing ${game}`, shown: playing },
    { text: `${game} closed`, shown: !playing },
  ];
  return (
    <span className="flex h-8 shrink-0 items-center gap-2 rounded-full border border-input bg-control pr-3.5 pl-3 font-medium text-xs">
      <span
        aria-hidden
        className={cn('size-2 shrink-0 rounded-full', playing ? 'bg-success' : 'bg-faint')}
      />
      <span className="grid">
        {texts.map(({ text, shown }) => (
          <span
            key={text}
            aria-hidden={!shown}
            className={cn('[grid-area:1/1]', !shown && 'invisible')}
          >
            {text}
          </span>
        ))}
      </span>
    </span>
  );
}

interface AttentionProps {
  waiting: readonly DashboardActivity[];
  rolls: PlayerDashboard['pendingRolls'];
  now: number;
  onOpenActivity: (activityId: string) => void;
  onOpenRoll: (rollId: string) => void;
  onOpenAll: () => void;
}

function Attention({ waiting, rolls, now, onOpenActivity, onOpenRoll, onOpenAll }: AttentionProps) {
  const count = waiting.length + rolls.length;
  if (count === 0) return null;
  const shown = waiting.slice(0, ATTENTION_LIMIT);
  return (
    <HomeSection
      title="Needs your response"
      aside={count}
      onOpen={count > ATTENTION_LIMIT ? onOpenAll : undefined}
    >
      <Panel>
        {shown.map((activity) => (
          <div key={activity.id} className="flex items-center gap-3 px-3.5 py-3">
            <Tile>
              <ActivityPicture
                url={activity.iconUrl}
                glyph={<CalendarDays className="size-4.5" />}
              />
            </Tile>
            <button
              type="button"
              className="group min-w-0 flex-1 rounded-md text-left"
              onClick={() => onOpenActivity(activity.id)}
            >
              <span className="block truncate font-semibold text-sm group-hover:underline">
                {activity.name}
              </span>
              <span className="block text-muted text-xs">
                {activityDayAndTime(activity.scheduledAt, now)}
                {activity.responseDeadline &&
                  ` · respond by ${activityDayAndTime(activity.responseDeadline, now)}`}
              </span>
            </button>
            <ActivityResponsePicker activity={activity} />
          </div>
        ))}
        {rolls.slice(0, ATTENTION_LIMIT - shown.length).map(({ id, itemName, closesAt }) => (
          <div key={id} className="flex items-center gap-3 px-3.5 py-3">
            <Tile>
              <TreasureChest className="size-4.5" />
            </Tile>
            <div className="min-w-0 flex-1">
              <p id={`roll-${id}`} className="truncate font-semibold text-sm">
                {itemName} is up for roll
              </p>
              <p className="truncate text-muted text-xs">
                Closes {activityDayAndTime(closesAt, now)}
              </p>
            </div>
            <Button size="sm" aria-describedby={`roll-${id}`} onClick={() => onOpenRoll(id)}>
              Open roll
            </Button>
          </div>
        ))}
      </Panel>
    </HomeSection>
  );
}
