import {
  type CaptureSockets,
  type CollectorCommand,
  isCollectorMessage,
} from '@/shared/capture/aion2-collector-protocol';
import type { CollectorStatus } from '@/shared/capture/aion2-collector-status';
import {
  aion2TrafficFailure,
  sampleMessage,
  type TrafficSample,
} from '@/shared/capture/aion2-traffic-sample';
import { SAMPLE_TIMEOUT_MS } from './aion2-live-encounter';

const IDENTITY_WATCH_MS = 75_000;

export interface SamplingClient {
  isReady(): boolean;
  isLive(): boolean;
  /** Throws when the collector can't be reached. */
  send(command: CollectorCommand): void;
  retire(reason: string, error: 'process-error'): void;
  showCapture(capture: CollectorStatus['capture']): void;
}

function refusal({ gamePids, tcpFlows, udpPorts }: CaptureSockets, identityWatch: boolean) {
  const known =
    gamePids.length > 0 && gamePids.every((pid) => Number.isSafeInteger(pid) && pid > 0);
  if (identityWatch && !known) return 'identity-process-unavailable';
  const nothing = tcpFlows.length === 0 && (identityWatch || udpPorts.length === 0);
  return nothing ? 'no-sockets' : null;
}

/** One look at the game's traffic at a time, which never fails: its answer says what went wrong. */
export function createTrafficSampling(client: SamplingClient) {
  let finish: ((sample: TrafficSample) => void) | null = null;

  const fail = (reason: string) => finish?.(aion2TrafficFailure(reason));

  return {
    isSampling: () => finish !== null,
    fail,

    /** Whatever the collector says while a sample is awaited is the answer. */
    take(message: unknown) {
      if (isCollectorMessage(message) && message.kind === 'capture-started') {
        client.showCapture('sampling');
        return;
      }
      finish?.(sampleMessage(message) ?? aion2TrafficFailure('invalid-message'));
    },

    async sample(
      sockets: CaptureSockets,
      includeDamageFrames = false,
      identityWatch = false,
    ): Promise<TrafficSample> {
      if (!client.isReady()) return aion2TrafficFailure('collector-not-ready');
      if (finish || client.isLive()) return aion2TrafficFailure('busy');
      const refused = refusal(sockets, identityWatch);
      if (refused) return aion2TrafficFailure(refused);

      client.showCapture('preparing');
      return new Promise((resolve) => {
        const breakOff = (reason: string) => {
          fail(reason);
          client.retire(reason, 'process-error');
        };
        const limit = identityWatch ? IDENTITY_WATCH_MS : SAMPLE_TIMEOUT_MS;
        const timer = setTimeout(() => breakOff('sample-timeout'), limit);
        finish = (sample) => {
          clearTimeout(timer);
          finish = null;
          client.showCapture(sample.state === 'complete' ? 'sampled' : 'failed');
          resolve(sample);
        };
        try {
          client.send({
            protocol: 1,
            kind: 'sample',
            sockets,
            includeDamageFrames,
            identityWatch,
          });
        } catch {
          breakOff('sample-send-failed');
        }
      });
    },
  };
}
