// The priced lines of the project's own panels, made from their description. Positions are not taken over: the drawing
// tool makes its own layout.
import type { PricedLine } from '../../../viewer/pdraw/base/record.ts';
import type { Device, Look, Panel } from '../description.ts';
import { type Breaker, cubicle, feeder, incomer, item, metering, starter, wallBox } from './lines.ts';

/**
 * A look without an entry here is no breaker: `breakerLines` filters on this table before it reads
 * it, which is what makes the `!` there hold.
 */
const BREAKERS: Partial<Record<Look, Breaker>> = { acb: 'ACB', mccb: 'MCCB' };

const DOOR_DEVICES: Partial<Record<Look, string>> = {
  lamp: 'INDICATION LAMP',
  button: 'PUSH BUTTON',
  selector: 'SELECTOR SWITCH',
  estop: 'EMERGENCY STOP',
};

const OTHER_ITEMS: Partial<Record<Look, string>> = {
  spd: 'SURGE PROTECTION DEVICE 4P',
  heater: 'ANTI-CONDENSATION HEATER',
  thermostat: 'THERMOSTAT',
};

/**
 * Drops one leading hyphen, so "-Q1" becomes "Q1".
 */
const designationOf = (device: Device) => device.tag.replace(/^-/, '');
const sizeOf = ({ w, h, d }: Device) => ({ w, h, d, source: 'dim', brand_slot: 5 });

/** The first breaker is the incomer. */
function breakerLines(panel: Panel): PricedLine[] {
  // The filter keeps the order of the description, so the breaker at index 0, which becomes the
  // incomer, is the first one listed in the panel.
  const breakers = panel.devices.filter(({ look }) => BREAKERS[look]);
  return breakers.map((device, i) => {
    // Compared by the raw tag, hyphen included. A breaker that no feeder names still gets its
    // line, with the load and cable undefined.
    const fed = panel.feeders.find(({ tag }) => tag === device.tag);
    return (i ? feeder : incomer)(BREAKERS[device.look]!, device.amps, device.poles, {
      designation: designationOf(device),
      size: sizeOf(device),
      loads: [{ load_name: i ? fed?.to : panel.supply.from, cable_name: fed?.cable }],
    });
  });
}

/** A motor breaker with the contactor of the same motor is a starter, and the lamps and buttons for it are its own. */
function starterLines(panel: Panel): PricedLine[] {
  // One starter line for each motor breaker. The contactor and controls join it through `use`, the
  // name of the motor, which also becomes the load.
  return panel.devices
    .filter(({ look }) => look === 'motorbreaker')
    .map((breaker) => {
      const contactor = panel.devices.find(({ look, use }) => look === 'contactor' && use === breaker.use);
      // "Contactor 7.5 kW" gives 7.5. The space before the unit is required, and without a
      // contactor or a match the power is 0.
      const kw = Number(contactor?.desc.match(/([\d.]+) kW/)?.[1] ?? 0);
      const rows = [breaker, ...(contactor ? [contactor] : []), ...controlsOf(panel, breaker)].map(
        (device) => ({
          code: device.partNumber,
          desc: DOOR_DEVICES[device.look] ? doorText(device) : device.desc,
          qty: 1,
        }),
      );
      return starter('DOL', kw, 'MPCB', {
        designation: designationOf(breaker),
        dcurrent: breaker.amps,
        loads: [{ load_name: breaker.use }],
        mto: { rows },
        size: { w: 54, h: 216, d: 100, source: 'dim', brand_slot: 5 },
      });
    });
}

/**
 * Finds controls by a piece of their text, whatever the case: a lamp for "Pump 1 running" belongs
 * to the breaker for "PUMP 1". `itemLines` calls this too, to leave out what a starter already
 * holds.
 */
const controlsOf = (panel: Panel, breaker: Device) =>
  panel.devices.filter(
    ({ look, use }) => DOOR_DEVICES[look] && use.toLowerCase().includes(breaker.use.toLowerCase()),
  );

/**
 * A green lamp reads "INDICATION LAMP GREEN". An emergency stop leaves its colour out, and the
 * trim takes away the space that remains.
 */
const doorText = (device: Device) =>
  `${DOOR_DEVICES[device.look]} ${device.look === 'estop' ? '' : (device.colour ?? '')}`.trim().toUpperCase();

/** Equal items make one line. The lamps that show live phases come with the meter. */
function itemLines(panel: Panel): PricedLine[] {
  // These controls are already rows of a starter, so counting them again would price them twice.
  // `includes` compares objects, which works because both lists hold the panel's own devices.
  const ofStarters = panel.devices.flatMap((device) =>
    device.look === 'motorbreaker' ? controlsOf(panel, device) : [],
  );
  const counts = new Map<string, number>();
  for (const device of panel.devices) {
    if (ofStarters.includes(device) || /^L\d live/.test(device.use)) continue;
    // The colour is part of the text, so two green lamps and a red one make two lines, with
    // quantities 2 and 1. A device in neither table gets no line from here.
    const text = DOOR_DEVICES[device.look] ? doorText(device) : OTHER_ITEMS[device.look];
    if (text) counts.set(text, (counts.get(text) ?? 0) + 1);
  }
  return [...counts].map(([text, qty]) => item(text, { qty }));
}

export function linesOfPanel(panel: Panel): PricedLine[] {
  // One height serves all sections: from 1800 up each becomes a cubicle, below that a wall box.
  // Several meters still make one metering line.
  const { h, d } = panel.body;
  return [
    ...panel.sections.map(({ w }) => (h >= 1800 ? cubicle : wallBox)(w, h, d)),
    ...breakerLines(panel),
    ...starterLines(panel),
    ...(panel.devices.some(({ look }) => look === 'meter') ? [metering('digital')] : []),
    ...itemLines(panel),
  ];
}
