/*
 * Wires a sample collector together: the link to the parent process, the frame log and the capture
 * that plays fights. Commands from the parent are passed on to these parts, and a traffic sample
 * is answered here directly. The listener is set up before the ready message goes out, so a
 * command sent in reply finds it waiting. The configured trouble can hold back or falsify some of
 * these messages.
 */
import type { CaptureSockets, CollectorCommand } from '@/shared/capture/aion2-collector-protocol';
import type { TrafficSample } from '@/shared/capture/aion2-traffic-sample';
import { createCapture } from './capture';
import { createGameFrames } from './game-frames';
import { parentLink } from './parent-link';
import { readPlay } from './play';
import { SAMPLE_TRAFFIC } from './sample-traffic';

const SAMPLE_MS = 1500;

/** Stands in for the collector: it speaks the same messages, but reads no game. */
const play = readPlay();
const link = parentLink();
const frames = createGameFrames(link);
const capture = createCapture(link, play, frames);

/** The sample as it would look with the game's connections of this machine. */
function sampleOf({ tcpFlows, udpPorts }: CaptureSockets): TrafficSample {
  // The first sample endpoint supplies the fields that a real flow doesn't; only address and port
  // are replaced.
  const [endpoint] = SAMPLE_TRAFFIC.networkEndpoints;
  return {
    ...SAMPLE_TRAFFIC,
    flows: tcpFlows.length,
    udpSockets: udpPorts.length,
    networkEndpoints: tcpFlows.map(({ remoteAddress, remotePort }) => ({
      ...endpoint!,
      address: remoteAddress,
      port: remotePort,
    })),
  };
}

async function answerSample(sockets: CaptureSockets) {
  await link.send({ kind: 'capture-started' });
  // A sample takes time to gather, so the result follows its start message after a wait, unless
  // play is fast.
  await new Promise((resolve) => setTimeout(resolve, play.fast ? 0 : SAMPLE_MS));
  await link.send({ kind: 'sample', sample: sampleOf(sockets) });
}

link.receive((command: CollectorCommand) => {
  switch (command.kind) {
    case 'sample':
      if (play.trouble !== 'no-answers') void answerSample(command.sockets);
      return;
    case 'debug-capture':
      if (play.trouble !== 'no-answers') {
        void link.send({ kind: 'debug-capture', capture: frames.recent() });
      }
      return;
    case 'encounter-start':
      // Set before the capture starts, because its first records are noted at once and would
      // otherwise be absent from the recording.
      frames.follow(command.recorder);
      return capture.start();
    case 'encounter-stop':
      return capture.stop();
    case 'encounter-finish':
      return capture.finishFight();
    case 'frame-recording':
      return frames.follow(command.recorder);
    case 'timed-parse':
      return capture.setTimedParse(command);
  }
});

if (play.trouble !== 'no-boot') {
  // With wrong-boot the fields are right but the kind is not, so the parent gets a message without
  // the expected status.
  void link.send({
    kind: play.trouble === 'wrong-boot' ? 'encounter' : 'status',
    phase: 'ready',
    capture: 'not-started',
    platform: process.platform,
    arch: process.arch,
  });
}
