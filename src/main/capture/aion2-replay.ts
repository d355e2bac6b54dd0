import { readFileSync } from 'node:fs';
import { isAbsolute } from 'node:path';
import type { CaptureSockets } from '@/shared/capture/aion2-collector-protocol';
import type { NpcapStatus } from '@/shared/capture/meter-setup';
import { maybe, named, number, only, record, text } from '@/shared/readers';
import { isRecord } from '@/shared/value-rules';

/** A recorded game connection that stands for a running game. */
export interface Aion2Replay {
  sockets: CaptureSockets;
  npcapStatus: NpcapStatus;
}

export interface ReplayPermission {
  packaged: boolean;
  /** The build tests the meter on its own, without an account. */
  localTest?: boolean;
  /** The developer allows the replay to run under a signed-in account. */
  authenticated?: boolean;
}

const tcpFlow = record({
  localAddress: text,
  localPort: number,
  remoteAddress: text,
  remotePort: number,
});

function recordedFlow(path: string) {
  const contents = JSON.parse(readFileSync(path, 'utf8'));
  const fixture = maybe(named('replay', record({ flow: only(isRecord) })))(contents);
  if (!fixture) throw new Error('BV_AION2_REPLAY: the fixture has no flow');
  const flow = maybe(named('replay', tcpFlow))(fixture.flow);
  if (!flow) throw new Error('BV_AION2_REPLAY: the fixture flow is incomplete');
  return flow;
}

/** The replay that the environment names; only a developer's own build ever plays one. */
export function aion2Replay({
  packaged,
  localTest = false,
  authenticated = false,
}: ReplayPermission): Aion2Replay | null {
  const path = process.env.BV_AION2_REPLAY;
  if (!path) return null;
  if (packaged || !(localTest || authenticated) || !isAbsolute(path)) {
    // The collector would find it too.
    delete process.env.BV_AION2_REPLAY;
    return null;
  }
  return {
    sockets: { gamePids: [process.pid], tcpFlows: [recordedFlow(path)], udpPorts: [] },
    npcapStatus: {
      service: 'running',
      winPcapCompatible: false,
      loopbackSupport: true,
      adminOnly: false,
      elevated: false,
    },
  };
}
