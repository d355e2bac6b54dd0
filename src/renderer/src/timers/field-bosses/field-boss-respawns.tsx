import { fieldBosses } from '../../backend/functions/field-bosses';
import { useAnswer } from '../../backend/use-answer';
import { useCharacterObservation } from '../../character/armory/character-observation';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { countdownClock } from '../event-timer-chip';
import { localClockTime, localDayLabel } from '../event-timer-texts';
import { toggleFieldBossAlert, useTimerAlertPreferences } from '../timer-alert-preferences';
import { AlertBell, NextTimer, TimerNote } from '../timer-parts';
import {
  type FieldBossRespawn,
  fieldBossReportsWithOwnMap,
  fieldBossRespawns,
  ownFieldBossMapScope,
  serverFieldBossCodes,
} from './field-bosses';
import { useOwnFieldBossMap } from './own-field-boss-map';
import { type RespawnStatus, respawnStatus } from './respawn-status';
import { useOwnServer } from './use-own-server';

interface FieldBossRespawnsProps {
  /** The overlay is connected to an account. */
  signedIn: boolean;
  now: number;
}

/** When the field bosses of the character's server come back, as far as anybody knows. */
export function FieldBossRespawns({ signedIn, now }: FieldBossRespawnsProps) {
  const { serverId, server } = useOwnServer();
  const observation = useCharacterObservation();
  const ownMap = useOwnFieldBossMap();
  const { fieldBosses: alerting } = useTimerAlertPreferences();
  const bossCodes = serverFieldBossCodes(serverId);
  const shared = useAnswer(
    fieldBosses.reports,
    signedIn && serverId !== null && bossCodes.length > 0 ? { serverId, bossCodes } : null,
  );

  if (!signedIn) return <TimerNote>Sign in to see field boss respawns.</TimerNote>;
  if (serverId === null)
    return (
      <TimerNote>Field boss respawns appear once Vantor sees your character in game.</TimerNote>
    );
  if (!server || bossCodes.length === 0)
    return <TimerNote>Field boss respawns cover Global servers only.</TimerNote>;

  const scope = ownFieldBossMapScope(observation);
  const reports = fieldBossReportsWithOwnMap(shared.value ?? [], ownMap, scope, Date.now());
  // What the own map shows needs no backend.
  if (!shared.known && !reports.some((report) => 'seenAt' in report)) {
    return (
      <TimerNote>
        {shared.failed
          ? 'Field boss respawns could not load. Try again soon.'
          : 'Loading respawns…'}
      </TimerNote>
    );
  }

  const respawns = fieldBossRespawns(bossCodes, reports, now);
  const [next] = respawns;
  return (
    <>
      {next?.respawnAt != null && next.respawnAt > now && (
        <NextRespawn respawn={next} respawnAt={next.respawnAt} now={now} />
      )}
      <ul aria-label={`Field bosses on ${server.name}`} className="flex flex-col">
        {respawns.map((respawn) => (
          <RespawnRow
            key={respawn.bossCode}
            respawn={respawn}
            now={now}
            alerting={alerting.includes(respawn.bossCode)}
          />
        ))}
      </ul>
      <p className="text-2xs text-faint">
        From kills and in-game maps Vantors on {server.name} reported. Times counted from a kill are
        estimates.
      </p>
    </>
  );
}

interface NextRespawnProps {
  respawn: FieldBossRespawn;
  respawnAt: number;
  now: number;
}

export function NextRespawn({ respawn, respawnAt, now }: NextRespawnProps) {
  return (
    <NextTimer
      tone="upcoming"
      status="Next respawn"
      title={respawn.boss.name}
      when={`${localDayLabel(respawnAt, now)} · ${localClockTime(respawnAt)}`}
      caption="Back in"
      clock={countdownClock(respawnAt - now)}
    />
  );
}

const STATUS_TONE: Record<RespawnStatus['tone'], string> = {
  unknown: 'text-faint',
  coming: 'text-muted',
  up: 'font-medium text-success-text',
};

interface RespawnRowProps {
  respawn: FieldBossRespawn;
  now: number;
  alerting: boolean;
}

function RespawnRow({ respawn, now, alerting }: RespawnRowProps) {
  const { boss, bossCode } = respawn;
  const { text, tone, tip } = respawnStatus(respawn, now);
  return (
    <li className="flex min-h-7 items-center gap-2 border-white/6 border-b last:border-b-0">
      <span className="min-w-0 flex-1 truncate text-sm">
        {boss.name} <span className="text-2xs text-faint">Lv {boss.level}</span>
      </span>
      <Tip content={tip}>
        <span className={cn('shrink-0 text-xs tabular-nums', STATUS_TONE[tone])}>{text}</span>
      </Tip>
      <AlertBell
        name={boss.name}
        on={alerting}
        tip={
          alerting ? `Stop respawn alerts for ${boss.name}` : `Alert me when ${boss.name} respawns`
        }
        onClick={() => toggleFieldBossAlert(bossCode)}
      />
    </li>
  );
}
