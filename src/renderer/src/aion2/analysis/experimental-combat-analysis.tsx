import type { ReactNode } from 'react';
import {
  type AmountReading,
  amountReadings,
  experimentalObservations,
} from '@/lib/aion2-combat/observations';
import type {
  AmountEvent,
  ExperimentalCombat,
  ExperimentalEvent,
} from '@/shared/aion2-combat/experimental';
import {
  type ExperimentalCombatLabels,
  experimentalCombatLabels,
} from './experimental-combat-labels';

interface ExperimentalCombatAnalysisProps {
  /** Without one, the fight is older than this kind of capture. */
  combat: ExperimentalCombat | null | undefined;
  tab: 'defense' | 'support' | 'pvp' | 'healing';
  durationMs?: number;
  labels?: ExperimentalCombatLabels;
}

const NOTHING = '·';

/** In the order in which they stand; support shows no amounts. */
const TOTALS = {
  healing: ['sent', 'received'],
  defense: ['incoming', 'received'],
  pvp: ['sent', 'incoming'],
  support: [],
} as const satisfies Record<ExperimentalCombatAnalysisProps['tab'], unknown>;

/** The raw record of a fight as one view of it shows it. */
export function ExperimentalCombatAnalysis({
  combat,
  tab,
  durationMs = 0,
  labels = experimentalCombatLabels,
}: ExperimentalCombatAnalysisProps) {
  return (
    <section aria-label={`${tab} experimental analysis`} className="grid gap-2 text-xs">
      <p className="font-medium text-warning">{labels.enabled}</p>
      <p className="max-w-[75ch] text-muted-foreground">{labels[tab]}</p>
      {combat ? (
        <Observations combat={combat} tab={tab} durationMs={durationMs} labels={labels} />
      ) : (
        <p>{labels.legacy}</p>
      )}
    </section>
  );
}

/** What the amounts come to, for and against the player's own side. */
function observedTotals(
  { entities }: ExperimentalCombat,
  events: readonly ExperimentalEvent[],
  readingOf: (event: AmountEvent) => AmountReading,
) {
  const ownSide = new Set(
    entities.filter(({ kind }) => kind === 'own' || kind === 'party').map(({ key }) => key),
  );
  const totals = { sent: 0, incoming: 0, received: 0 };
  for (const event of events) {
    if (event.kind !== 'amount') continue;
    const reading = readingOf(event);
    if (ownSide.has(event.source) && reading !== 'reset') totals.sent += event.amount;
    if (!ownSide.has(event.recipient)) continue;
    if (reading === 'hostile') totals.incoming += event.amount;
    if (reading === 'restoration') totals.received += event.amount;
  }
  return totals;
}

function observedMs({ events }: ExperimentalCombat, durationMs: number) {
  return events.reduce(
    (longest, { kind, atMs }) =>
      kind === 'amount' || kind === 'effect' ? Math.max(longest, atMs) : longest,
    durationMs,
  );
}

function Observations({
  combat,
  tab,
  durationMs,
  labels,
}: Required<ExperimentalCombatAnalysisProps> & { combat: ExperimentalCombat }) {
  const events = experimentalObservations(combat, tab);
  const readingOf = amountReadings(combat);
  const totals = observedTotals(combat, events, readingOf);
  const elapsedMs = observedMs(combat, durationMs);
  const kinds = new Map(combat.entities.map(({ key, kind }) => [key, kind]));
  const entity = (key: string) => `${labels[kinds.get(key) ?? 'unknown']} · ${key}`;

  function figure(name: keyof typeof totals) {
    const total = totals[name];
    if (!Number.isSafeInteger(total)) return `${labels.unknown} ${labels[name]}`;
    const rate = name === 'sent' && elapsedMs > 0 && ((total * 1000) / elapsedMs).toFixed(1);
    return `${total.toLocaleString()} ${labels[name]}${rate ? ` · ${rate}/s` : ''}`;
  }

  return (
    <>
      <p className="flex flex-wrap gap-x-4 font-medium">
        <span>
          {events.length.toLocaleString()} {labels.observations}
        </span>
        {TOTALS[tab].map((name) => (
          <span key={name}>{figure(name)}</span>
        ))}
      </p>
      {combat.truncated && <p className="text-warning">{labels.partial}</p>}
      {events.length === 0 ? (
        <p className="text-muted-foreground">{labels.empty}</p>
      ) : (
        <div className="overflow-x-auto">
          <table className="w-full whitespace-nowrap text-left tabular-nums">
            <thead>
              <tr className="border-b text-muted-foreground">
                <Head>{labels.time}</Head>
                <Head>{labels.direction}</Head>
                <Head>{labels.observation}</Head>
                <Head>{labels.code}</Head>
                <Head>{labels.amount}</Head>
                <Head>{labels.duration}</Head>
              </tr>
            </thead>
            <tbody>
              {events.map((event, place) => (
                <tr key={place} className="border-b last:border-b-0">
                  <Cell>{(event.atMs / 1000).toFixed(3)}s</Cell>
                  <Cell>
                    {'source' in event && `${entity(event.source)} → `}
                    {entity(event.recipient)}
                  </Cell>
                  <Cell>{labels[observationKind(event, readingOf)]}</Cell>
                  <Cell>{codeOf(event) ?? NOTHING}</Cell>
                  <Cell>{amountOf(event)?.toLocaleString() ?? NOTHING}</Cell>
                  <Cell>{lastingText(event)}</Cell>
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      )}
    </>
  );
}

function observationKind(
  event: ExperimentalEvent,
  readingOf: (event: AmountEvent) => AmountReading,
) {
  if (event.kind !== 'amount') return event.kind;
  const reading = readingOf(event);
  return reading === 'hostile' ? event.packetKind : reading;
}

function codeOf(event: ExperimentalEvent) {
  if (event.kind === 'amount') return event.skillCode;
  return event.kind === 'effect' ? event.code : null;
}

function amountOf(event: ExperimentalEvent) {
  if (event.kind === 'amount') return event.amount;
  return event.kind === 'hp' ? event.remaining : null;
}

function lastingText(event: ExperimentalEvent) {
  if (event.kind === 'amount') return `0x${event.rawFlags.toString(16).padStart(2, '0')}`;
  if (event.kind !== 'effect' || event.durationMs === null) return NOTHING;
  return `${(event.durationMs / 1000).toFixed(2)}s`;
}

function Head({ children }: { children: ReactNode }) {
  return (
    <th scope="col" className="py-1 pr-4 font-medium">
      {children}
    </th>
  );
}

function Cell({ children }: { children: ReactNode }) {
  return <td className="py-1 pr-4">{children}</td>;
}
