import { BEAT } from '../beat';

/** The heart beats once in a second of the model's time. */
const BEAT_TIME = 1;

/** A wave of the heart's current: when it comes, how high it is and how long it takes, in seconds. */
const WAVES = [
  // The atria are excited, and then draw together.
  { time: 0.74, height: 0.13, width: 0.026 },
  // The ventricles.
  { time: 0.955, height: -0.1, width: 0.008 },
  { time: 0.975, height: 1, width: 0.0095 },
  { time: 0.997, height: -0.24, width: 0.01 },
  // They recover.
  { time: 0.27, height: 0.24, width: 0.045 },
];

const SECOND = 100; // px
const HEIGHT = 72;
const BASELINE = 56;
const AMPLITUDE = 44;
const BOX = 20;
const STEPS = 200; // in a second

/** An electrocardiogram on its paper, as long as the given time. */
export function drawCardiogram(seconds: number): string {
  const points = Array.from({ length: STEPS + 1 }, (_, step) => {
    const time = step / STEPS;
    const voltage = WAVES.reduce((sum, wave) => sum + readWave(wave, time), 0);
    return `${round(time * SECOND)},${round(BASELINE - AMPLITUDE * voltage)}`;
  });
  const width = seconds * SECOND;
  const beats = Array.from({ length: seconds }, (_, beat) => {
    return `<use href="#beat" x="${beat * SECOND}"/>`;
  });
  // Without patterns, which Safari blurs on the screen and blackens on paper.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${HEIGHT}">
  <defs>
    <polyline id="beat" points="${points.join(' ')}"/>
  </defs>
  <g stroke="#e8ddcf" stroke-dasharray="0.5 ${BOX - 0.5}">
    <path d="M0 ${HEIGHT / 2}H${width}" stroke-width="${HEIGHT}"/>
    <path d="M${width / 2} 0V${HEIGHT}" stroke-width="${width}"/>
  </g>
  <g fill="none" stroke="#b3362b" stroke-width="1.75" stroke-linejoin="round">${beats.join('')}</g>
</svg>`;
}

/** The waves come again with each beat, and one may reach into the next. */
function readWave({ time: center, height, width }: (typeof WAVES)[number], time: number): number {
  const away = Math.abs(time - center);
  const distance = Math.min(away, BEAT_TIME - away);
  return height * Math.exp(-((distance / width) ** 2) / 2);
}

const round = (value: number) => Math.round(value * 100) / 100;

const RATE = 8000; // samples in a second
const LOUDNESS = 0.8;
const ATTACK = 0.006;

/** The valves fall shut: first those behind the atria, then, higher and shorter, those of the arteries. */
const SOUNDS = [
  { time: 0.01, pitch: 52, fading: 0.045, loudness: 1 },
  { time: BEAT[2].time - 0.02, pitch: 74, fading: 0.028, loudness: 0.7 },
];
/** Small loudspeakers play nothing but the overtones. */
const OVERTONES = [1, 0.7, 0.45, 0.25];

/** What one hears through a stethoscope, as a WAV file. */
export function synthesizeHeartbeat(seconds: number): Uint8Array {
  const beat = Array.from({ length: RATE * BEAT_TIME }, (_, sample) => {
    const time = sample / RATE;
    return SOUNDS.reduce((sum, sound) => sum + readSound(sound, time - sound.time), 0);
  });
  const loudest = Math.max(...beat.map(Math.abs));
  const samples = new Int16Array(RATE * seconds).map(
    (_, sample) => (32767 * LOUDNESS * beat[sample % beat.length]) / loudest,
  );
  return writeWav(samples);
}

function readSound({ pitch, fading, loudness }: (typeof SOUNDS)[number], time: number): number {
  if (time < 0) return 0;
  const envelope = loudness * Math.min(time / ATTACK, 1) * Math.exp(-time / fading);
  const tone = OVERTONES.reduce(
    (sum, share, index) => sum + share * Math.sin(2 * Math.PI * pitch * (index + 1) * time),
    0,
  );
  return envelope * tone;
}

function writeWav(samples: Int16Array): Uint8Array {
  const header = Buffer.alloc(44);
  header.write('RIFF', 0);
  header.writeUInt32LE(36 + samples.byteLength, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20); // plain samples
  header.writeUInt16LE(1, 22); // one channel
  header.writeUInt32LE(RATE, 24);
  header.writeUInt32LE(2 * RATE, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  header.writeUInt32LE(samples.byteLength, 40);
  return Buffer.concat([header, Buffer.from(samples.buffer)]);
}
