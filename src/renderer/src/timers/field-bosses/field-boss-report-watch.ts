import type { ConvexReactClient } from 'convex/react';
import { backendClient } from '../../backend/page-clients';
import {
  type SharedFieldBossReport,
  serverFieldBossCodes,
  serverFieldBossReports,
} from './field-bosses';

type BackendClient = Pick<
  ConvexReactClient,
  'watchQuery' | 'connectionState' | 'subscribeToConnectionState'
>;

type Connection = Pick<
  ReturnType<BackendClient['connectionState']>,
  'isWebSocketConnected' | 'connectionCount'
>;

type Reports = readonly SharedFieldBossReport[];

const NONE: Reports = [];

/**
 * Keeps the respawn reports of one server live for somebody who asks every second. While the
 * backend can't be heard there are none: what it said before may no longer hold.
 */
export function fieldBossReportWatch(client: BackendClient = backendClient) {
  let key: string | null = null;
  let reports = NONE;
  let availableSince: number | null = null;
  let connection: Connection | null = null;
  /** The client's cache may hold an answer from before a reconnect. */
  let freshAnswerRequired = false;
  let stopWatching = () => {};

  function distrust() {
    reports = NONE;
    availableSince = null;
    freshAnswerRequired = key !== null;
  }

  function followConnection({ isWebSocketConnected, connectionCount }: Connection) {
    const last = connection;
    connection = { isWebSocketConnected, connectionCount };
    const reconnected =
      last !== null && (!last.isWebSocketConnected || last.connectionCount !== connectionCount);
    if (!isWebSocketConnected || reconnected) distrust();
  }

  function stop() {
    stopWatching();
    stopWatching = () => {};
    key = null;
    reports = NONE;
    availableSince = null;
  }

  function watch(serverId: number, bossCodes: number[]) {
    const query = client.watchQuery(serverFieldBossReports, { serverId, bossCodes });
    let watching = true;

    function read(fresh: boolean) {
      if (!watching) return;
      followConnection(client.connectionState());
      if (!connection?.isWebSocketConnected || (freshAnswerRequired && !fresh)) return;
      try {
        const answer = query.localQueryResult();
        if (!answer) return distrust();
        reports = answer;
        availableSince ??= Date.now();
        freshAnswerRequired = false;
      } catch {
        distrust();
      }
    }

    const stops = [
      client.subscribeToConnectionState((state) => {
        if (watching) followConnection(state);
      }),
      query.onUpdate(() => read(true)),
    ];
    stopWatching = () => {
      watching = false;
      for (const end of stops) end();
    };
    read(false);
  }

  return {
    /** The reports for those of the chosen bosses that live on the server. */
    reports(serverId: number | null, chosen: readonly number[]): Reports {
      followConnection(client.connectionState());
      const codes = serverFieldBossCodes(serverId).filter((code) => chosen.includes(code));
      const asked = serverId === null || codes.length === 0 ? null : `${serverId}:${codes}`;
      if (asked === key) return reports;
      stop();
      if (serverId !== null && asked !== null) {
        key = asked;
        watch(serverId, codes);
      }
      return reports;
    },
    /** When the reports of this server and these bosses could first be relied on. */
    availableSince: () => availableSince,
    stop,
  };
}
