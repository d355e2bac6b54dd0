import { useLiveQuery } from '../../backend/use-live-query';
import { useCharacterObservation } from '../../character/armory/character-observation';
import {
  type AllowanceBoardSource,
  allowanceBoard,
  allowanceBoardApi,
  serverName,
  serverRegion,
} from '../../today/allowance-board';
import { AllowanceVisibility } from '../../today/allowance-visibility';
import { CharacterHeading, CharacterStandings } from '../../today/character-card';
import { nextReset } from '../../today/reset-countdowns';
import { currentCard, standingsBySoonestReset } from '../../today/standing-texts';
import { StandingGroup } from '../../today/standings';
import { PageSkeleton } from '../../ui/flat/skeleton';
import { useNowMinute } from '../../ui/hooks/use-now';
import { timeUntil } from '../../ui/time';

const LOADING_SECTIONS = [4, 2];

/** What the character that is played still has to use of what the game limits. */
export function TodayScreen() {
  const { data, isPending } = useLiveQuery(allowanceBoardApi.mine, {});
  if (data) return <Today source={data} />;
  if (isPending) return <PageSkeleton label="Loading today" sections={LOADING_SECTIONS} />;
  return <Line>Today couldn’t load. Try again in a moment.</Line>;
}

function Line({ children }: { children: string }) {
  return (
    <p role="status" className="text-muted text-sm">
      {children}
    </p>
  );
}

function Today({ source }: { source: AllowanceBoardSource }) {
  const now = useNowMinute();
  const board = allowanceBoard(source, now);
  const shown = currentCard(board, useCharacterObservation());
  if (!shown) return <Line>Start capture and enter the world in AION 2.</Line>;

  const { card, current } = shown;
  const { key, profile } = card.character;
  const region = serverRegion(profile.serverId);
  const daily = nextReset(region, 'daily-reset', now);
  const weekly = nextReset(region, 'weekly-reset', now);
  const facts = [
    daily !== null && `Daily reset ${timeUntil(daily, now)}`,
    weekly !== null && `Weekly ${timeUntil(weekly, now)}`,
    !current && 'Last character read',
  ];
  const shared = board.servers.find(({ serverId }) => serverId === profile.serverId)?.standings;
  return (
    <div data-today-screen="" className="flex flex-col gap-3">
      <div className="flex items-center justify-between gap-2">
        <p className="min-w-0 text-faint text-xs">{facts.filter(Boolean).join(' · ')}</p>
        <AllowanceVisibility hidden={source.hidden} />
      </div>
      <section
        aria-label={profile.name}
        data-allowance-character={key}
        className="flex flex-col gap-3"
      >
        <CharacterHeading card={card} now={now} />
        <CharacterStandings card={card} now={now} />
      </section>
      {shared && shared.length > 0 && (
        <StandingGroup
          label={`${serverName(profile.serverId)} · shared`}
          standings={standingsBySoonestReset(shared)}
          now={now}
        />
      )}
    </div>
  );
}
