/*
 * Turns a computed result into what the page shows: figures for the cards and a list of alerts.
 * Both functions only read the result and return new data, and main.ts writes it to the page.
 * Rounding happens here, in the texts alone.
 */
import type { Alert, Metric } from '../frame/blocks.ts';
import type { Result } from './compute.ts';

/** The numbers of the six cards that stand in the page. */
export function metrics(result: Result): Record<string, Pick<Metric, 'value' | 'unit'> & { sub: string }> {
  // Each figure is rounded by itself: 400 V less 16.01 V is shown as 384.0 V. Resistance and
  // reactance carry no unit because their card labels already name it.
  const { Vs, VD, VDpct, VR, r, x, cd, condType, maxLen, maxVDpct, Iz, method, Tamb } = result;
  return {
    drop: { value: VD.toFixed(2), unit: 'V', sub: `${VDpct.toFixed(2)}% of ${Vs}V` },
    received: { value: VR.toFixed(1), unit: 'V', sub: `${Vs}V − ${VD.toFixed(2)}V` },
    resistance: { value: r.toFixed(3), sub: `${condType === 'cu' ? 'Cu' : 'Al'}, ${cd.size}mm²` },
    reactance: { value: x.toFixed(3), sub: 'Reactance per metre' },
    longest: { value: maxLen.toFixed(0), unit: 'm', sub: `At ${maxVDpct}% VD limit` },
    capacity: { value: Iz.toFixed(0), unit: 'A', sub: `Method ${method}, ${Tamb}°C` },
  };
}

/**
 * An empty list means there is nothing to warn about. The comparisons use the unrounded values,
 * the texts the rounded ones.
 */
export function alerts({ VDpct, maxVDpct, maxLen, Ib, Iz }: Result): Alert[] {
  const drop = VDpct.toFixed(2);
  const capacity = Iz.toFixed(0);
  const list: Alert[] = [];
  // With a 3% limit, a drop above 3% is a danger and one above 2.55% a warning. Exactly 3% is
  // still only a warning.
  if (VDpct > maxVDpct) {
    const text = `Voltage drop ${drop}% EXCEEDS limit of ${maxVDpct}%. Maximum allowable cable length at this size is ${maxLen.toFixed(0)}m.`;
    list.push({ kind: 'danger', icon: '⚠', text });
  } else if (VDpct > 0.85 * maxVDpct) {
    const text = `Voltage drop ${drop}% is close to limit (${maxVDpct}%). Consider next cable size up for design margin.`;
    list.push({ kind: 'warning', icon: '⚡', text });
  }
  if (Ib > Iz) {
    const text = `Load current ${Ib}A exceeds cable capacity Iz=${capacity}A after derating. Select larger cable.`;
    list.push({ kind: 'danger', icon: '🔥', text });
  }
  if (Ib > 0.9 * Iz) {
    const text = `Load current ${Ib}A is above 90% of derated capacity (${capacity}A). Increase cable size for thermal margin.`;
    list.push({ kind: 'warning', icon: '⚠', text });
  }
  return list;
}
