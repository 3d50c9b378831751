import { directStartFactor, type Result } from './compute.ts';

/** Starting current over time: multiples of the full-load current against seconds. */
export interface Profile {
  /** Length of the time axis, s. */
  maxT: number;
  points: readonly (readonly [t: number, current: number])[];
}

/** An emptied or zero time counts as this, s. */
const USUAL_TIME = 10;
const STEP = 0.05;
/** When star changes to delta, and when the auto-transformer gives way to full voltage, s. */
const TO_DELTA = 4;
const TO_FULL_VOLTAGE = 5;

/** From a peak down to full load. */
const fall = (peak: number, rate: number, t: number) => 1 + (peak - 1) * Math.exp(-rate * t);

/** Current at a time after the first instant. */
function currentAt({ starter }: Result, s: number, time: number, t: number): number {
  switch (starter.type) {
    case 'DOL':
      return fall(s, 1.2, t);
    case 'YD':
      return t <= TO_DELTA ? fall(s, 0.8, t) : fall(0.8 * s, 1.2, t - TO_DELTA);
    case 'SS':
      return t <= time ? Math.max(1, s - ((s - 1) * t) / time) : 1;
    case 'VFD':
      return t <= time ? s + 0.05 * Math.sin(2 * t) : 1;
    case 'AT':
      return t <= TO_FULL_VOLTAGE
        ? fall(s, 0.7, t)
        : fall(directStartFactor(starter), 1.2, t - TO_FULL_VOLTAGE);
  }
}

/** What the motor draws from the moment it is switched on. */
export function startingProfile(result: Result): Profile {
  const { starter, I_start, FLC } = result;
  const s = I_start / FLC;
  const time =
    (starter.type === 'SS' ? starter.ramp : starter.type === 'VFD' ? starter.accel : 0) || USUAL_TIME;
  const drive = starter.type === 'VFD';
  const maxT = drive || starter.type === 'SS' ? time * 1.4 : 12;
  const step = drive ? 2 * STEP : STEP;
  // The jumps: to the peak at once, to delta or full voltage within one step.
  const jumps: Record<number, number> = {};
  if (!drive) Object.assign(jumps, { 0: 0, 1: s });
  if (starter.type === 'YD') jumps[TO_DELTA / STEP + 1] = 0.8 * s;
  if (starter.type === 'AT') jumps[TO_FULL_VOLTAGE / STEP + 1] = directStartFactor(starter);
  const count = Math.round(maxT / step);
  const points = Array.from({ length: count + 1 }, (_, i) => {
    const t = i * step;
    return [t, jumps[i] ?? currentAt(result, s, time, t)] as const;
  });
  return { maxT, points };
}
