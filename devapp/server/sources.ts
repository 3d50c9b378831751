// The source strip: what it tells of the submittal and the runs in use, and choosing others for everyone.
import { nameOf, type SourceActions, type SourceBlock, type Submittal } from '../../viewer/wsrc/record.ts';
import { carryOver, lostIn } from './done-list.ts';
import { itemsOf } from './items.ts';
import { defaultOf, inUse, runInUse, sourceOf, usable, type WorkshopScreen } from './source-choice.ts';
import { type Context, refuse, type Service } from './types.ts';
import { wiresOf } from './wires.ts';

/**
 * Holds while the customer has not answered: a declined submittal gives 0, like one that both
 * approved. It is a number so that the list can sort by it.
 */
const varoOnly = (sub: Submittal) => (sub.varo === 'approved' && !sub.client ? 1 : 0);

/** Moves the Installed marks to the run in use, for the items that it has too. */
function carryMarks(ctx: Context): { carried: number; lost: number } {
  const items = itemsOf(ctx);
  // The order matters: `lost` is counted after `carryOver` has gone through the same items.
  return { carried: carryOver(items), lost: lostIn(items) };
}

/** What a workshop screen's `panels` answer tells the strip. */
export function sourceBlock(ctx: Context, scr: WorkshopScreen): SourceBlock {
  const source = sourceOf(ctx.room);
  const { sub, why } = inUse(source);
  const { run, older, why: whyRun } = runInUse(source, scr);
  // Without a pin `def` and `sub` are the same record, so `newer` can only be true while
  // somebody's choice holds the workshop on an older submittal.
  const { sub: def } = defaultOf(source);
  return {
    scr,
    sub: { ...sub, varo_only: varoOnly(sub) },
    run: { at: run.at, why: whyRun, older },
    why,
    pinned: source.pinned && { by: source.pinned.by },
    newer: def.at > sub.at,
    def,
    orvel: true,
    lost: scr === 'wire' ? lostIn(wiresOf(ctx)) : lostIn(itemsOf(ctx)),
  };
}

export const actions: Service<SourceActions> = {
  sources(_, { room, person }) {
    const source = sourceOf(room);
    const { sub: used } = inUse(source);
    const { sub: def } = defaultOf(source);
    // One that the customer declined is left out and only counted in `others_count`, unless it is
    // in use. Comparing with === works because `inUse` and `defaultOf` return elements of this
    // same array.
    const subs = source.submittals.filter((sub) => usable(sub) || sub === used);
    return {
      can_pin: person.can('choose-source'),
      pinned: source.pinned,
      use: { aid: used.archiver_id },
      subs: subs
        .map((sub) => ({ ...sub, varo_only: varoOnly(sub), def: sub === def, inuse: sub === used }))
        .sort((a, b) => a.varo_only - b.varo_only || b.at.localeCompare(a.at)),
      others_count: source.submittals.length - subs.length,
      runs3d: source.runs.inst,
      runsw: source.runs.wire,
    };
  },

  source(ask, ctx) {
    const { room, person } = ctx;
    const source = sourceOf(room);
    if ('carry_only' in ask) return carryMarks(ctx);
    const { aid, run3d: r3, runw: rw } = ask;
    // A 0 leaves that part to the usual rule, and three zeros remove the pin. With aid 4130 and
    // both runs 0, the first day's data gives 3D run 902; no wire run was made for 4130, so the
    // latest, 880, is read and reported as "before".
    const pins = aid !== 0 || r3 !== 0 || rw !== 0;
    if (pins && !person.can('choose-source')) {
      return refuse('forbidden', 'Only a workshop manager can do this.', 'هذا متاح لمدير الورشة فقط.', 403);
    }
    source.pinned = pins ? { aid, r3, rw, by: person.name } : null;
    // Must follow the new pin, which decides the run that the marks move to.
    return carryMarks(ctx);
  },

  sac({ aid }, { room, person }) {
    const sub = sourceOf(room).submittals.find(({ archiver_id }) => archiver_id === aid);
    if (!person.can('approve-for-customer')) {
      return refuse(
        'forbidden',
        'You may not approve for the customer.',
        'لا يمكنك الاعتماد نيابةً عن العميل.',
        403,
      );
    }
    // An unknown id ends here too, since `sub?.varo` is then undefined. An answer from the
    // customer, either way, is final for this action.
    if (sub?.varo !== 'approved' || sub.client) {
      const name = sub ? nameOf(sub) : `#${aid}`;
      return refuse('decided', `${name} cannot be approved now.`, `لا يمكن اعتماد ${name} الآن.`, 409);
    }
    // Changes the room's own record, so `defaultOf` counts it as approved by both from the next
    // call on.
    sub.client = 'approved';
    return {};
  },
};
