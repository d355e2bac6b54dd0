import { backendNow } from '@/shared/clock';
import { currentConnection, follow } from '../../backend/door';
import { fieldBosses, type SharedFieldBossReport } from '../../backend/functions/field-bosses';
import { serverFieldBossCodes } from './field-bosses';

type Reports = readonly SharedFieldBossReport[];

const NONE: Reports = [];

/**
 * Keeps the respawn reports of one server live for somebody who asks every second. While the
 * backend can't be heard there are none: what it said before may no longer hold.
 */
export function fieldBossReportWatch() {
  let key: string | null = null;
  let known: { reports: Reports; since: number } | null = null;
  /** The one that the latest answer came by; while nothing is followed, the present one. */
  let connection: number | null = null;
  let stopFollowing = () => {};

  const holds = () => connection !== null && connection === currentConnection();

  function stop() {
    stopFollowing();
    stopFollowing = () => {};
    key = null;
    known = null;
  }

  function watch(serverId: number, bossCodes: number[]) {
    let live = false;
    stopFollowing = follow(
      fieldBosses.reports,
      { serverId, bossCodes },
      (reports) => {
        // What is there at once may be from before the connection was lost.
        if (!live && !holds()) return;
        known = { reports, since: (holds() && known?.since) || backendNow() };
        connection = currentConnection();
      },
      () => {
        known = null;
      },
    );
    live = true;
  }

  return {
    /** The reports for those of the chosen bosses that live on the server. */
    reports(serverId: number | null, chosen: readonly number[]): Reports {
      const codes = serverFieldBossCodes(serverId).filter((code) => chosen.includes(code));
      const asked = serverId === null || codes.length === 0 ? null : `${serverId}:${codes}`;
      if (key === null) connection = currentConnection();
      if (asked !== key) {
        stop();
        if (serverId !== null && asked !== null) {
          key = asked;
          watch(serverId, codes);
        }
      }
      return (holds() && known?.reports) || NONE;
    },
    /** When the reports of this server and these bosses could first be relied on. */
    availableSince: () => (holds() && known?.since) || null,
    stop,
  };
}
