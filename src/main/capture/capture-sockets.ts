import { type Asked, steady } from '@/main/system/steady';
import type { CaptureSockets } from '@/shared/capture/aion2-collector-protocol';
import { stopwatch } from '@/shared/clock';

const SAME_LISTING_MS = 60_000;
/** A machine that is busy loading the game may fail to list anything for a while. */
const FAILING_MS = 60_000;

const NO_GAME: CaptureSockets = { gamePids: [], tcpFlows: [], udpPorts: [] };

export interface GameDetection {
  game: string;
  launcher: string;
  service: string;
  serverRegion: string | null;
  connections: { state: string };
}

export interface CaptureSocketsOptions {
  /** The recorded connection that stands for the game's in a replay. */
  recorded: CaptureSockets | null;
  list(reportSource: (source: string) => void): Promise<Asked<CaptureSockets>>;
  detectGame(): Promise<GameDetection>;
  log(event: string, fields: Record<string, unknown>): void;
}

/** Lists where the game talks to its servers, and notes in the support log what changed. */
export function captureSockets(options: CaptureSocketsOptions): () => Promise<CaptureSockets> {
  const { recorded, list, detectGame, log } = options;
  let logged = { signature: '', age: () => Number.POSITIVE_INFINITY };
  let detecting = false;

  async function logDetection() {
    if (detecting) return;
    detecting = true;
    try {
      const { game, launcher, service, serverRegion, connections } = await detectGame();
      const connectionState = connections.state;
      log('game-detection', { game, launcher, service, serverRegion, connectionState });
    } catch {
      const unknown = { launcher: 'unknown', service: 'unknown', serverRegion: null };
      log('game-detection', { game: 'unavailable', ...unknown });
    } finally {
      detecting = false;
    }
  }

  function logListing(sockets: CaptureSockets, source: string, durationMs: number) {
    const { gamePids, tcpFlows, udpPorts } = sockets;
    const signature = `${gamePids} ${tcpFlows.length} ${udpPorts.length} ${source}`;
    if (signature === logged.signature && logged.age() < SAME_LISTING_MS) return;
    logged = { signature, age: stopwatch() };
    log('socket-listing', {
      pids: gamePids.length,
      tcpFlows: tcpFlows.length,
      udpPorts: udpPorts.length,
      source,
      durationMs: Math.round(durationMs),
    });
    void logDetection();
  }

  const look = steady(async () => {
    const age = stopwatch();
    let source = 'none';
    const sockets =
      recorded ??
      (await list((used) => {
        source = used;
      }));
    logListing(sockets ?? NO_GAME, source, age());
    return sockets;
  }, FAILING_MS);

  return async () => (await look()) ?? NO_GAME;
}
