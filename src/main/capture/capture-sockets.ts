import type { CaptureSockets } from '@/shared/capture/aion2-collector-protocol';

const SAME_LISTING_MS = 60_000;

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
  list(reportSource: (source: string) => void): Promise<CaptureSockets>;
  detectGame(): Promise<GameDetection>;
  log(event: string, fields: Record<string, unknown>): void;
}

/** Lists where the game talks to its servers, and notes in the support log what changed. */
export function captureSockets(options: CaptureSocketsOptions): () => Promise<CaptureSockets> {
  const { recorded, list, detectGame, log } = options;
  let logged = { signature: '', at: Number.NEGATIVE_INFINITY };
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
    const now = performance.now();
    if (signature === logged.signature && now - logged.at < SAME_LISTING_MS) return;
    logged = { signature, at: now };
    log('socket-listing', {
      pids: gamePids.length,
      tcpFlows: tcpFlows.length,
      udpPorts: udpPorts.length,
      source,
      durationMs: Math.round(durationMs),
    });
    void logDetection();
  }

  return async () => {
    const startedAt = performance.now();
    let source = 'none';
    const sockets =
      recorded ??
      (await list((used) => {
        source = used;
      }));
    logListing(sockets, source, performance.now() - startedAt);
    return sockets;
  };
}
