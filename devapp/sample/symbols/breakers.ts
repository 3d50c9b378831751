/** Circuit breakers and switches, seen from the front with the line side up. More poles repeat the pole. */
import {
  dial,
  MODULAR_H,
  MODULE,
  modularHousing,
  poleCentres,
  polePorts,
  toggle,
  toggleWell,
} from './fittings.ts';
import {
  BUTTON,
  COPPER,
  circle,
  type Drawing,
  FACE,
  GLASS,
  HOUSING,
  INK,
  line,
  outline,
  polar,
  polygon,
  RECESS,
  rating,
  rect,
  type Shape,
  tag,
  text,
  times,
} from './shapes.ts';

const POLES_AR = ['قطب واحد', 'قطبان', '3 أقطاب', '4 أقطاب'];

export function withPoles([english, arabic]: Drawing['name'], poles: number): Drawing['name'] {
  return [`${english}, ${poles} ${poles === 1 ? 'pole' : 'poles'}`, `${arabic}، ${POLES_AR[poles - 1]}`];
}

/** An air breaker's controls, 224 × 140: trip unit, OFF and ON with their flags, charging lever. */
function airBreakerControls(x: number, y: number): Shape[] {
  return [
    rect(x, y, 62, 140, { f: FACE }, 3),
    rect(x + 8, y + 10, 46, 34, { f: GLASS }),
    ...times(6, (i) => dial(x + 19 + 24 * (i % 2), y + 64 + 28 * Math.floor(i / 2), 7)),
    rect(x + 72, y, 108, 140, { f: FACE }, 3),
    rect(x + 82, y + 16, 38, 38, BUTTON.red, 4),
    rect(x + 132, y + 16, 38, 38, BUTTON.green, 4),
    text('O', x + 101, y + 78, 17),
    text('I', x + 151, y + 78, 17),
    rect(x + 82, y + 100, 38, 20, { f: RECESS }),
    rect(x + 132, y + 100, 38, 20, { f: RECESS }),
    rect(x + 190, y, 34, 140, { f: RECESS }, 3),
    rect(x + 199, y + 8, 16, 102, INK, 6),
    circle(x + 207, y + 124, 8, { f: FACE }),
  ];
}

function airBreaker(poles: number): Drawing {
  const w = 40 + 80 * poles;
  const xs = poleCentres(poles, w);
  const lug = (x: number, y: number) => [
    rect(x - 25, y, 50, 18, { f: COPPER }),
    circle(x - 10, y + 9, 3.5),
    circle(x + 10, y + 9, 3.5),
  ];
  return {
    key: `ACB_${poles}P`,
    name: withPoles(['Air circuit breaker', 'قاطع هوائي'], poles),
    size: [w, 330],
    shapes: [
      rect(0, 18, w, 294, outline(RECESS), 3),
      ...xs.flatMap((x) => [...lug(x, 0), ...lug(x, 312)]),
      // The strip of control terminals.
      rect(16, 26, w - 32, 18, { f: FACE }),
      ...times(11, (i) => line(16 + ((i + 1) * (w - 32)) / 12, 26, 16 + ((i + 1) * (w - 32)) / 12, 44)),
      rect(16, 52, w - 32, 218, outline(HOUSING), 6),
      ...airBreakerControls(w / 2 - 112, 96),
      // The cradle: position flags and the socket of the racking handle.
      rect(36, 282, 44, 18, { f: FACE }),
      circle(w / 2, 291, 11, { f: FACE }),
      rect(w / 2 - 5, 286, 10, 10, INK),
      rect(w - 80, 282, 44, 18, { f: FACE }),
    ],
    ports: polePorts(xs, 330),
    slots: [tag(w / 2, 84, 28), rating(w, 261, 22)],
  };
}

function mouldedCase(poles: number): Drawing {
  const w = 35 * poles;
  const mid = w / 2;
  const xs = poleCentres(poles, w);
  const lug = (x: number, y: number) => [
    rect(x - 12.5, y - 11, 25, 22, { f: RECESS }),
    circle(x, y, 8, { f: COPPER }),
    polygon(times(6, (i) => polar(x, y, 4, 60 * i))),
  ];
  return {
    key: `MCCB_${poles}P`,
    name: withPoles(['Moulded-case breaker', 'قاطع مقولب'], poles),
    size: [w, 165],
    shapes: [
      rect(0, 0, w, 165, outline(HOUSING), 3),
      ...xs.flatMap((x) => [...lug(x, 11), ...lug(x, 154)]),
      line(0, 22, w, 22),
      line(0, 143, w, 143),
      rect(8, 53, w - 16, 64, { f: FACE }, 3),
      rect(mid - 13.5, 59, 27, 52, { f: RECESS }, 2),
      rect(mid - 5.5, 76, 11, 14, { f: FACE }),
      rect(mid - 11, 63, 22, 16, INK, 2),
      text('I', mid - 26, 73, 11),
      text('O', mid - 26, 103, 11),
      ...dial(mid + 29.5, 70, 6),
      circle(mid + 29.5, 100, 4.5, BUTTON.red),
    ],
    ports: polePorts(xs, 165),
    slots: [tag(mid, 38.5, 17), rating(w, 132, 13.5)],
  };
}

/** A breaker or switch for the DIN rail, one module a pole; `controls` draws the lower half of its face. */
function modular(
  family: string,
  name: Drawing['name'],
  poles: number,
  controls: (w: number) => Shape[],
): Drawing {
  const w = poles * MODULE;
  return {
    key: `${family}_${poles}P`,
    name: withPoles(name, poles),
    size: [w, MODULAR_H],
    shapes: [...modularHousing(poles), ...controls(w)],
    ports: polePorts(poleCentres(poles, w), MODULAR_H),
    // On one pole the rating is small. It cannot run along the device: layouts stand it up and lay it down, and a
    // slot keeps its own angle in both.
    slots: [tag(w / 2, 32.5, poles === 1 ? 7.5 : 11), rating(w, 43.5, 7.5)],
  };
}

/** A toggle for each module up to `w`, tied by one bar. */
function tiedToggles(w: number): Shape[] {
  return [...times(w / MODULE, (i) => toggleWell(i * MODULE + 4, 10)), toggle(3, w - 6)];
}

function testButton(cx: number): Shape[] {
  return [rect(cx - 6.5, 50, 13, 15, { f: RECESS }, 3), text('T', cx, 60, 8, { b: 1 })];
}

const miniature = (poles: number) => modular('MCB', ['Miniature breaker', 'قاطع مصغّر'], poles, tiedToggles);

const residual = (poles: number) =>
  modular('RCCB', ['Residual-current breaker', 'قاطع تسرّب أرضي'], poles, (w) => [
    toggleWell(4, w / 2 - 6),
    toggle(3, w / 2 - 4),
    ...testButton(w - 9.5),
  ]);

const combined = (poles: number) =>
  modular(
    'RCBO',
    ['Residual-current breaker with overcurrent trip', 'قاطع تسرّب أرضي وزيادة تيار'],
    poles,
    (w) => [...tiedToggles(w - MODULE), line(w - MODULE, 50, w - MODULE, 67.5), ...testButton(w - 9)],
  );

// Its red handle is white on a black-and-white sheet, which tells it from a breaker there too.
const isolator = (poles: number) =>
  modular('ISO', ['Switch-disconnector', 'مفتاح عزل'], poles, (w) => [
    toggleWell(5, w - 10),
    rect(3, 52, w - 6, 8, BUTTON.red, 1),
    rect(3, 52, w - 6, 8, outline(), 1),
  ]);

export const breakers: Drawing[] = [
  ...[3, 4].map(airBreaker),
  ...[3, 4].map(mouldedCase),
  ...[1, 2, 3, 4].map(miniature),
  ...[2, 4].map(combined),
  ...[2, 4].map(residual),
  ...[2, 3, 4].map(isolator),
];
