// The steps of the Form 4 layout as callers outside get them, who may leave the constants out or give only some.
import { f4P } from './constants.ts';
import { f4Combos, f4Doors, f4Fill, f4Insert, f4Repair, f4Spaces } from './fill.ts';
import { f4Front } from './front.ts';
import { f4Inside } from './inside.ts';
import { f4CcDir } from './mimic.ts';
import { f4Order } from './order.ts';
import { f4Height, f4Part } from './parts.ts';
import { layoutF4 } from './profile.ts';
import { f4Run } from './run.ts';
import { f4Sections } from './sections.ts';
import { f4OrderParts, f4Stack } from './stack.ts';

/** The step, with its argument at `position` completed to whole constants. */
function lenient<Answer>(step: (...given: never[]) => Answer, position: number) {
  return (...given: unknown[]): Answer => {
    given[position] = f4P(given[position]);
    return step(...(given as never[]));
  };
}

const combos = lenient(f4Combos, 1);

const steps = {
  sections: lenient(f4Sections, 1),
  height: lenient(f4Height, 1),
  part: lenient(f4Part, 1),
  insert: lenient(f4Insert, 2),
  fill: lenient(f4Fill, 2),
  spaces: Object.assign(lenient(f4Spaces, 1), { all: combos }),
  combos,
  doors: lenient(f4Doors, 2),
  order: lenient(f4Order, 1),
  repair: lenient(f4Repair, 2),
  orderParts: lenient(f4OrderParts, 2),
  stack: lenient(f4Stack, 2),
  run: lenient(f4Run, 1),
  inside: lenient(f4Inside, 4),
  front: lenient(f4Front, 4),
  layout: layoutF4,
  ccDir: f4CcDir,
};

export const f4 = {
  ...steps,
  f4Sections: steps.sections,
  f4Height: steps.height,
  f4Fill: steps.fill,
  f4Spaces: steps.spaces,
  f4Doors: steps.doors,
  f4Order: steps.order,
  f4Repair: steps.repair,
  f4Stack: steps.stack,
  f4Inside: steps.inside,
  f4Front: steps.front,
};
