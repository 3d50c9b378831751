// The terminals of a DIN plate's feeders and starters, as lists of cross-sections in mm².
import type { PanelModel, PanelPart } from '../../base/model.ts';
import { clamp, num, str } from '../../base/values.ts';
import type { DinConstants } from './defaults.ts';

/** "1 x Terminal 16mm" */
const COUNTED_TERMINALS = /(\d+)\s*x\s*Terminals?\s*(\d+(?:\.\d+)?)\s*mm/i;
/** "Power Terminal 10 mm" */
const TERMINAL_LINE = /TERMINAL\s*(\d+(?:\.\d+)?)\s*MM/i;
const CROSS_SECTION = /(\d+(?:\.\d+)?)\s*MM/i;
const SPACE = /SPACE PROVISION|^SPACE\b/i;

const MOST_OF_A_PART = 12;
const MOST_OF_A_LINE = 60;

const copies = (count: number, mm2: number) => Array.from({ length: count }, () => mm2);

/** A way that is only kept free: nothing is wired to it. */
export const isSpace = (part: PanelPart) => SPACE.test(part.text);

/** What the part's first accessory that counts terminals names, else one for each pole. */
function dinTerms(part: PanelPart, P: DinConstants): number[] {
  for (const { text } of part.acc) {
    const [, count, mm2] = COUNTED_TERMINALS.exec(text) ?? [];
    if (Number(count) > 0) return copies(Math.min(MOST_OF_A_PART, Number(count)), num(mm2));
  }
  return copies(Math.max(1, part.poles), P.term_default);
}

/** The terminals priced as child lines, or null without such lines. Their quantity is for all units: the first carries it. */
function dinPool(model: PanelModel, part: PanelPart): number[] | null {
  const priced = model.lines.flatMap(({ parent, section, fn, qty }) => {
    const named = parent && parent === part.def_id && section === part.section && TERMINAL_LINE.exec(fn);
    return named ? copies(clamp(qty, 1, MOST_OF_A_LINE), num(named[1])) : [];
  });
  if (!priced.length) return null;
  return part.unit === 1 ? priced : [];
}

export function feederTerminals(model: PanelModel, feeder: PanelPart, P: DinConstants): number[] {
  if (isSpace(feeder)) return [];
  if (feeder.acc.some(({ text }) => COUNTED_TERMINALS.test(text))) return dinTerms(feeder, P);
  return dinPool(model, feeder) ?? dinTerms(feeder, P);
}

/** By its material list, else by its child lines, else by its poles. */
export function starterTerminals(model: PanelModel, starter: PanelPart, P: DinConstants): number[] {
  let listed = 0;
  let mm2 = P.term_default;
  for (const row of starter.mto?.rows ?? []) {
    const text = `${str(row.desc)} ${str(row.code)}`;
    if (!/TERMINAL/i.test(text)) continue;
    listed += Math.max(1, Math.round(num(row.qty)));
    mm2 = num(CROSS_SECTION.exec(text)?.[1], mm2);
  }
  const priced = listed ? null : dinPool(model, starter);
  return (
    priced ?? copies(Math.min(MOST_OF_A_PART, listed || P.term_starter[starter.poles >= 3 ? 3 : 1]), mm2)
  );
}
