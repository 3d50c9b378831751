// The block of the header that describes Orvel's one-box MCC sizer. It is published as markup text.
import { type Drawn, drawn } from '../../../kit/markup.ts';
import type { Translate } from '../../base/texts.ts';
import { own } from '../../base/values.ts';
import { mm } from '../diagrams/sketch.ts';
import type { MccRule, SizingView } from '../model/view-model.ts';

/**
 * A kind of rail that is not listed here is shown by its own key.
 */
const RAIL_LABELS = {
  breaker: 'breakers',
  relay: 'relays',
  contactor: 'contactors',
  softstarter: 'soft starters',
  vfd: 'VFDs',
  terminal: 'terminals',
};

/**
 * The `s` flag lets the captured text run over line breaks. The first two patterns need some text
 * after the colon, while `failed:` may stand alone.
 */
const FLAGS: [RegExp, string][] = [
  [/^estimated:\s*(\S.*)/s, 'estimated footprint (definition %1)'],
  [/^no_footprint:\s*(\S.*)/s, 'no footprint, counted as 0 (definition %1)'],
  [/^failed:\s*(.*)/s, 'the NEW rule failed: %1'],
];

/**
 * The captured part fills `%1`: "no_footprint: 12" becomes "no footprint, counted as 0 (definition
 * 12)".
 */
function mccFlagText(flag: string, T: Translate): string {
  for (const [pattern, text] of FLAGS) {
    const found = flag.match(pattern);
    if (found) return T(text, found[1]);
  }
  // An unknown flag, or "estimated:" with nothing behind it, is shown as it came.
  return flag;
}

function boxLine({ box, twin }: MccRule, T: Translate): Drawn | string {
  if (!box) return T('No single box fits the NEW rule: Orvel keeps the 35 % rule and its split.');
  const matching = twin && drawn` · ${T('Varo 3D twin')}: <bdi dir="ltr">${twin}</bdi>`;
  // "800x1000x150" is written as "800×1000×150", and a capital X is replaced too.
  return drawn`${T('Box of the NEW rule')}: <bdi dir="ltr">${box.replace(/x/gi, '×')}</bdi>${matching}`;
}

function newRuleList(rule: MccRule, T: Translate): Drawn {
  const { need, face, rails, flags } = rule;
  const lines = [boxLine(rule, T)];
  // The plate face is only an addition to this line, so without a positive need it is not shown
  // either.
  if (need > 0)
    lines.push(
      T('Height needed %1 mm', mm(need)) + (face > 0 ? ` / ${T('plate face %1 mm', mm(face))}` : ''),
    );
  if (rails.length)
    lines.push(
      `${T('Rails')}: ${rails.map(({ k, n }) => `${T(own(RAIL_LABELS, k) ?? k)} × ${n}`).join(T(', '))}`,
    );
  // Each flag is isolated with a direction of its own, so that English and Arabic flags in one
  // line do not reorder each other.
  const flagged = flags.map(
    (flag, i) => drawn`${i > 0 && ' · '}<bdi dir="auto">${mccFlagText(flag, T)}</bdi>`,
  );
  if (flags.length) lines.push(drawn`${T('Flags')}: ${flagged}`);
  return drawn`<ul>${lines.map((line) => drawn`<li>${line}</li>`)}</ul>`;
}

/**
 * Gives text, not a template, and the empty text when there is no rule; the caller turns it into
 * nodes. Any sizer but exactly "NEW" gets the old look and the 35 % wording, also an empty one,
 * whose chip reads "?".
 */
export function mccRuleHtml(vm: Pick<SizingView, 'mccRule'> | null, T: Translate): string {
  const rule = vm?.mccRule;
  if (!rule) return '';
  const isNew = rule.sizer === 'NEW';
  const look = isNew ? 'pdz-chip-new' : 'pdz-chip-old';
  const chip = drawn`<span class="pdz-chip ${look}" dir="ltr">${rule.sizer || '?'}</span>`;
  const method = isNew
    ? 'Varo 3D formulas: rails, ducts, entry zone and PE lift on the measured plate face'
    : "the 35 % face rule (Orvel's old sizer)";
  const content = drawn`<b>${T('MCC one-box sizer')}:</b> ${chip} — ${T(method)}${isNew && newRuleList(rule, T)}`;
  return String(drawn`<div class="pdz-mcc ${isNew ? 'pdz-mcc-new' : 'pdz-mcc-old'}">${content}</div>`);
}
