// Electrical ratings: read from a line's text, and written for a part.
import type { PanelPart } from '../base/model.ts';
import { r2, str } from '../base/values.ts';

export interface Ratings {
  ka?: number;
  kw?: number;
  kvar?: number;
  poles?: number;
  current?: number;
  curve?: string;
}

const NUMBERS = {
  ka: /(\d+(?:\.\d+)?)\s*KA\b/i,
  kw: /(\d+(?:\.\d+)?)\s*KW\b/i,
  kvar: /(\d+(?:\.\d+)?)\s*KVAR\b/i,
  poles: /\b(\d)\s*P(?:\+N)?\b/i,
  current: /(?:^|[^\w.])(\d{1,4}(?:\.\d+)?)\s*A(?![A-Z])/i,
};
const WITH_NEUTRAL = /\d\s*P\s*\+\s*N/i;
const CURVE = /\b([BCDK])\s*-?\s*CURVE/i;

/** The ratings that a text names; the others are absent. */
export function parseRatings(value: unknown): Ratings {
  const text = str(value);
  const ratings: Ratings = {};
  for (const [name, pattern] of Object.entries(NUMBERS)) {
    const found = Number(text.match(pattern)?.[1]);
    if (Number.isFinite(found)) ratings[name as keyof typeof NUMBERS] = found;
  }
  if (ratings.poles !== undefined && WITH_NEUTRAL.test(text)) ratings.poles++;
  const curve = text.match(CURVE);
  if (curve) ratings.curve = curve[1].toUpperCase();
  return ratings;
}

/** Such as "63A 3P 25kA C"; a starter's begins with its motor's power. */
export function ratingText({
  role,
  kw,
  current,
  poles,
  ka,
  curve,
}: Ratings & Pick<PanelPart, 'role'>): string {
  return [
    role === 'starter' && kw && `${r2(kw)} kW`,
    current && `${r2(current)}A`,
    poles && `${poles}P`,
    ka && `${r2(ka)}kA`,
    curve,
  ]
    .filter(Boolean)
    .join(' ');
}
