import type { AllowanceBoard } from '@/lib/aion2-allowances/board';
import { useCharacterObservation } from '../../character/armory/character-observation';
import { serverName, serverRegion, useAllowanceBoard } from '../../today/allowance-board';
import { AllowanceVisibility } from '../../today/allowance-visibility';
import { CharacterHeading, CharacterStandings } from '../../today/character-card';
import { nextReset } from '../../today/reset-countdowns';
import { currentCard, standingsBySoonestReset } from '../../today/standing-texts';
import { StandingGroup } from '../../today/standings';
import { PageSkeleton } from '../../ui/flat/skeleton';
import { timeUntil } from '../../ui/time';

const LOADING_SECTIONS = [4, 2];

/** What the character that is played still has to use of what the game limits. */
export function TodayScreen() {
  const { board, failed, hidden, now } = useAllowanceBoard();
  if (board) return <Today board={board} hidden={hidden} now={now} />;
  if (failed) return <Line>Today couldn’t load. Try again in a moment.</Line>;
  return <PageSkeleton label="Loading today" sections={LOADING_SECTIONS} />;
}

function Line({ children }: { children: string }) {
  return (
    <p role="status" className="text-muted text-sm">
      {children}
    </p>
  );
}

interface TodayProps {
  board: AllowanceBoard;
  hidden: readonly string[];
  now: number;
}

function Today({ board, hidden, now }: TodayProps) {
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
        <AllowanceVisibility hidden={hidden} />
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
