interface Tone {
  wave?: OscillatorType;
  frequency: number;
  slideTo?: number;
  /** Seconds after the sound's start. */
  at: number;
  decay: number;
  peak: number;
}

export const SOUNDS = {
  chime: [
    { frequency: 1318.5, at: 0, decay: 0.45, peak: 0.7 },
    { frequency: 1760, at: 0.09, decay: 0.6, peak: 0.8 },
  ],
  ping: [
    { frequency: 1568, at: 0, decay: 0.35, peak: 0.9 },
    { frequency: 3136, at: 0, decay: 0.18, peak: 0.15 },
  ],
  pop: [{ wave: 'triangle', frequency: 740, slideTo: 360, at: 0, decay: 0.14, peak: 1 }],
  bell: [
    { frequency: 880, at: 0, decay: 1.2, peak: 0.8 },
    { frequency: 880 * 2.76, at: 0, decay: 0.6, peak: 0.25 },
    { frequency: 4752, at: 0, decay: 0.3, peak: 0.12 },
  ],
} satisfies Record<string, Tone[]>;

export type AlertSound = 'off' | keyof typeof SOUNDS;

const MIN_GAP_MS = 350;
const MAX_GAIN = 0.35;
const IDLE_SUSPEND_MS = 3000;
const ATTACK = 0.008;
/** An exponential ramp can't touch 0. */
const SILENCE = 0.0001;

function playTone(context: BaseAudioContext, output: AudioNode, start: number, tone: Tone) {
  const end = start + tone.decay;
  const oscillator = new OscillatorNode(context, { type: tone.wave });
  oscillator.frequency.setValueAtTime(tone.frequency, start);
  if (tone.slideTo) oscillator.frequency.exponentialRampToValueAtTime(tone.slideTo, end);

  const envelope = new GainNode(context);
  envelope.gain.setValueAtTime(SILENCE, start);
  envelope.gain.exponentialRampToValueAtTime(tone.peak, start + ATTACK);
  envelope.gain.exponentialRampToValueAtTime(SILENCE, end);

  oscillator.connect(envelope).connect(output);
  oscillator.start(start);
  oscillator.stop(end + 0.05);
}

const ignore = () => {};

export function createAlertPlayer(createContext: () => AudioContext) {
  let context: AudioContext | undefined;
  let lastStart = Number.NEGATIVE_INFINITY;
  let idle: ReturnType<typeof setTimeout> | undefined;

  return (sound: AlertSound, volume: number) => {
    if (sound === 'off' || volume <= 0) return;
    const now = performance.now();
    if (now - lastStart < MIN_GAP_MS) return;
    lastStart = now;

    context ??= createContext();
    const playing = context;
    // Also while it seems to run: it may just be on its way to rest.
    playing.resume().catch(ignore);
    clearTimeout(idle);
    idle = setTimeout(() => playing.suspend().catch(ignore), IDLE_SUSPEND_MS);

    const output = new GainNode(playing, { gain: (Math.min(volume, 100) / 100) ** 2 * MAX_GAIN });
    output.connect(playing.destination);
    const start = playing.currentTime + 0.01;
    for (const tone of SOUNDS[sound]) playTone(playing, output, start + tone.at, tone);
  };
}

/** Plays a short tone, unless another one has only just begun. */
export const playAlertSound = createAlertPlayer(() => new AudioContext());
