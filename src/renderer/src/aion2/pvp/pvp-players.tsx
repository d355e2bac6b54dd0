/*
 * Draws the table of players in the running PvP session, split into the own party and everyone
 * else. Players holds the sort choice and hands each group its sorted rows; PlayerGroup adds up a
 * heading row and works out each player's share of what the group dealt; PlayerRow draws that
 * share as a bar behind the name and fills the cells. Health has a cell of its own because it ages
 * against `now`, while the other figures go through FigureCell. PlayersSince stands apart and
 * tells when the tally began.
 */
import { Skull, UserRoundQuestionMark } from 'lucide-react';
import { useState } from 'react';
import type { PvpCombat, PvpParticipant } from '@/shared/readings/aion2-pvp';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { localeNumber } from '../../ui/locale';
import { AreaTip, TipArea } from '../../ui/tip-area';
import { EmptyTab } from '../fight/fight-view-pieces';
import { SortedHead, type SortState } from '../fight/skills/sort-header';
import { meterClass } from '../meter/meter-classes';
import { meterNumber } from '../meter/meter-numbers';
import { clockTime, observationAge } from '../meter/pvp-presentation';
import {
  HEALTH_FRESH_MS,
  PLAYER_COLUMNS,
  type PlayerDisplay,
  playerFigure,
  playerName,
  sortedPlayers,
} from './pvp-player-figures';

/** Smaller figures are shown in full. */
const SHORTENED_FROM = 1000;

const CELL = 'whitespace-nowrap px-1.5 text-right last:rounded-r-sm';

interface PlayersProps {
  combat: PvpCombat | null;
  /**
   * In milliseconds, on the same clock as a health's observedAt, since one is subtracted from the
   * other.
   */
  now: number;
  display: PlayerDisplay;
}

/** Everybody in the running session, by what they did. */
export function Players({ combat, now, display }: PlayersProps) {
  // One sort for both groups, at first with the highest dealt amount on top. It has to stay above
  // the early return, since hooks must run in the same order on every render.
  const [sort, setSort] = useState<SortState>({ column: 'sent', descending: true });
  // No combat and a combat without participants lead to the same empty message.
  const participants = combat?.participants ?? [];
  if (participants.length === 0) {
    return (
      <EmptyTab title="No PvP combat yet">
        Players show up here with their amounts once PvP combat is seen.
      </EmptyTab>
    );
  }
  // Anyone whose relation isn't 'other' counts as party, the own character included. Each group is
  // sorted by itself further down, so no sort mixes the two.
  const isOther = ({ relation }: PvpParticipant) => relation === 'other';
  const groups = [
    { label: 'Your party', players: participants.filter((player) => !isOther(player)) },
    { label: 'Other players', players: participants.filter(isOther) },
  ];
  return (
    <TipArea className="flex flex-col gap-2">
      <section
        aria-label="Player table columns"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: so that the keyboard can scroll it
        tabIndex={0}
        className="overflow-x-auto"
      >
        <table
          aria-label="Players"
          className="w-full border-separate border-spacing-y-px text-xs tabular-nums"
        >
          <SortedHead
            name={{ label: 'Player' }}
            columns={PLAYER_COLUMNS}
            sort={sort}
            onSort={setSort}
          />
          {groups.map(
            ({ label, players }) =>
              players.length > 0 && (
                <PlayerGroup
                  key={label}
                  label={label}
                  players={sortedPlayers(players, sort, display)}
                  now={now}
                  display={display}
                />
              ),
          )}
        </table>
      </section>
      {combat?.truncated && (
        <p className="text-warning text-xs">More than 128 players, so some aren’t listed.</p>
      )}
    </TipArea>
  );
}

interface PlayerGroupProps extends Omit<PlayersProps, 'combat'> {
  label: string;
  /** In the order to show. */
  players: readonly PvpParticipant[];
}

function PlayerGroup({ label, players, now, display }: PlayerGroupProps) {
  // Null figures are dropped before adding up, so a column that applies to nobody in the group,
  // such as 'incomingToYou' in the party, totals null and not 0.
  function total(column: (typeof PLAYER_COLUMNS)[number]['id']) {
    const figures = players
      .map((player) => playerFigure(player, column))
      .filter((figure) => figure !== null);
    return figures.length > 0 ? figures.reduce((sum, figure) => sum + figure, 0) : null;
  }
  // The divisor for the shares. When the group dealt 0, each row gets a share of 0, which avoids
  // dividing 0 by 0.
  const dealt = total('sent') ?? 0;
  return (
    <tbody>
      <tr className="bg-control font-bold">
        <th scope="rowgroup" className="h-6 rounded-l-sm px-1.5 text-left">
          {label}
        </th>
        {PLAYER_COLUMNS.map(({ id }) =>
          id === 'health' ? (
            <td key={id} className={CELL} />
          ) : (
            <FigureCell key={id} value={total(id)} />
          ),
        )}
      </tr>
      {players.map((player) => (
        <PlayerRow
          key={player.key}
          player={player}
          share={dealt > 0 ? player.sent / dealt : 0}
          now={now}
          display={display}
        />
      ))}
    </tbody>
  );
}

interface PlayerRowProps extends Omit<PlayersProps, 'combat'> {
  player: PvpParticipant;
  /** Of what the group dealt, from 0 to 1. */
  share: number;
}

/**
 * The bar is as wide as the name cell and pushed left by what is missing: a share of 0.25 gives
 * 0.25 * 100 - 100 = -75%, so a quarter stays visible and the clipping span hides the rest.
 * Math.min keeps the bar from moving past the right side if a share were ever above 1.
 */
function PlayerRow({ player, share, now, display }: PlayerRowProps) {
  // Without a known class the row gets the neutral bar colour and, if icons are on, the question
  // mark.
  const known = meterClass(player.classId);
  return (
    <tr className="transition-colors hover:bg-control">
      <th scope="row" className="relative isolate h-6 rounded-l-sm px-1.5 text-left font-medium">
        <span aria-hidden className="absolute inset-0 -z-1 overflow-clip rounded-sm">
          {/* Moved, since another width would have the table laid out in every frame. */}
          <span
            className={cn(
              'absolute inset-0 transition-transform duration-200 motion-reduce:transition-none',
              known ? 'opacity-35' : 'bg-primary/12',
            )}
            style={{
              transform: `translateX(${Math.min(0, share * 100 - 100)}%)`,
              backgroundColor: known?.color,
            }}
          />
        </span>
        <span className="flex items-center gap-1.5">
          {display.showClassIcons !== false &&
            (known ? (
              <img src={known.icon} alt={known.label} className="size-3.5 shrink-0" />
            ) : (
              <UserRoundQuestionMark
                role="img"
                aria-label="Class unknown"
                className="size-3.5 shrink-0 text-faint"
              />
            ))}
          <span className="max-w-48 truncate">{playerName(player, display)}</span>
          {player.relation === 'own' && <span className="font-normal text-faint">You</span>}
          {player.deaths > 0 && (
            <span className="flex shrink-0 items-center gap-0.5 text-destructive-text">
              <Skull aria-hidden className="size-3" />
              <span className="sr-only">Deaths</span> {player.deaths}
            </span>
          )}
        </span>
      </th>
      {PLAYER_COLUMNS.map(({ id }) =>
        id === 'health' ? (
          <HealthCell key={id} health={player.health} now={now} />
        ) : (
          <FigureCell key={id} value={playerFigure(player, id)} strong={id === 'sent'} />
        ),
      )}
    </tr>
  );
}

/**
 * The cell shows the compact figure, and its tip the exact one with its age. At 10,000 ms the
 * figure still has its normal colour, at 10,001 it turns faint.
 */
function HealthCell({ health, now }: { health: PvpParticipant['health']; now: number }) {
  // Tests the object and not the number, so a remaining health of 0 is still shown as a figure.
  if (!health) return <td className={CELL}>—</td>;
  const { remaining, observedAt } = health;
  return (
    <AreaTip content={`${localeNumber(remaining)} HP · seen ${observationAge(observedAt, now)}`}>
      <td
        // biome-ignore lint/a11y/noNoninteractiveTabindex: what it says of itself is there for the keyboard too
        tabIndex={0}
        className={cn(CELL, now - observedAt > HEALTH_FRESH_MS && 'text-faint')}
      >
        {meterNumber(remaining)}
      </td>
    </AreaTip>
  );
}

interface FigureCellProps {
  value: number | null;
  strong?: boolean;
}

function FigureCell({ value, strong = false }: FigureCellProps) {
  const className = cn(CELL, strong && 'font-bold text-foreground');
  // 999 gets a plain cell, 1000 one with a tip and a tab stop for the exact value. Null takes the
  // plain way too, so localeNumber below is given a number.
  if (value === null || value < SHORTENED_FROM) {
    return <td className={className}>{meterNumber(value)}</td>;
  }
  return (
    <AreaTip content={localeNumber(value)}>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: its exact value is there for the keyboard too */}
      <td tabIndex={0} className={className}>
        {meterNumber(value)}
      </td>
    </AreaTip>
  );
}

/**
 * Shows nothing without a combat, because the start time comes from it.
 */
export function PlayersSince({ combat }: { combat: PvpCombat | null }) {
  if (!combat) return null;
  return (
    <Tip content="Player figures restart when your party or capture identity changes. They stay on this PC and never go into a shared summary.">
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: its tooltip is there for the keyboard too */}
      <span tabIndex={0}>Players since {clockTime(combat.startedAt)}</span>
    </Tip>
  );
}
