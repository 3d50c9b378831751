// The card at the foot of the stage: which wire is shown, its sizes, the ducts it runs through, and the way to the next.
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import type { Texts } from '../../kit/texts.ts';
import type { RouteWire } from '../../scene/route-record.ts';
import { swatchFill } from '../../wires/colours.ts';
import { u69 } from '../../wires/names.ts';
import type { RouteRequest } from '../state.ts';
import { isDoor, nameShort } from './wire.ts';

export type RouteRow = RouteRequest['rows'][number];

/** What the card is painted from. */
export interface CardState {
  /**
   * Looks up a text by its English wording, so every literal handed to it must match a key of the
   * translation table letter for letter.
   */
  t: Texts['t'];
  /** The row of the workshop's list, null for a wire that is not on it, and how many rows there are. */
  row: RouteRow | null;
  rows: number;
  /** The wire drawn. */
  w: RouteWire | null;
  /** The route document has arrived. */
  read: boolean;
  /** Why nothing can be drawn. */
  why: string;
  /**
   * While this is false the zoom key is off and both the door note and the legend are left out,
   * even when `w` is set.
   */
  placed: boolean;
  folded: boolean;
}

type Markup = TemplateResult | typeof nothing;

/**
 * Tells whether the row's own data may stand on the card. With no wire drawn there is nothing to
 * contradict the row, so that counts as true; otherwise both must have the same `k`.
 */
const isRow = ({ row, w }: CardState) => !w || w.k === row?.k;

/** A key of the card. One that is off still takes a tap and tells why. */
function key(act: string, sign: string, tip: string, off = false): TemplateResult {
  // `aria-disabled` leaves the button clickable, where `disabled` would make the browser swallow
  // the tap.
  return html`<button class="key bare icon-only" data-wr=${act} title=${tip} aria-label=${tip} aria-disabled=${off ? 'true' : nothing}>${sign}</button>`;
}

/**
 * Paints the whole card from the state alone. It attaches no listeners: keys and ducts only carry
 * `data-wr` and `data-wr-duct` values for whoever handles the taps. Folded, the header stays and
 * the body is not built at all.
 */
export function cardView(state: CardState): TemplateResult {
  const { t, row, rows, w, placed, folded } = state;
  // Stepping needs a place in the list and another row to go to: one row turns both keys off, two
  // rows turn them on.
  const alone = !row || rows < 2;
  // Without a row both step keys carry the reason as their tip, in place of the direction.
  const step = (tip: string) =>
    row ? t(tip) : t('Opened from the duct list: the wire is not on the list of this window.');
  return html`<header>
      ${key('prev', '‹', step('The previous wire'), alone)}
      <b class="wr3-title">${title(state)}</b>
      ${key('next', '›', step('The next wire'), alone)}
      ${key('fit', '⤢', t('Zoom to the whole route of this wire'), !w || !placed)}
      ${folded ? key('min', '▴', t('Show the details')) : key('min', '▾', t('Hide the details'))}
      ${key('x', '✕', t('Close the route and go back to the wire'))}
    </header>
    ${folded ? nothing : html`<div class="wr3-body">${body(state)}</div>`}`;
}

function title(state: CardState): Markup | string {
  const { t, row } = state;
  // The number comes from the row, so it must not head the card while a different wire is drawn.
  if (!row?.n || !isRow(state)) return t('Connection');
  // The number looks like the sleeve on the wire, wherever the language puts it.
  const [before, after] = t('Wire %n').split('%n');
  // `t` got no value for `%n`, which keeps the placeholder in the text to split at: "Wire %n"
  // gives "Wire " before the sleeve and an empty string after it.
  return html`${before}<span class="sleeve"><span class=${u69(row.n) ? 'upside' : ''}>${row.n}</span></span>${after}`;
}

/**
 * A drawn wire shows its full facts, below the reason if there is one. Without a wire only the two
 * ends from the row are left, followed by a note if no reason was given.
 */
function body(state: CardState): Markup {
  const { t, row, w, read, why } = state;
  const reason = why ? html`<p class="alert stop" role="alert">${why}</p>` : nothing;
  if (w) return html`${reason}${wireView(state, w)}`;
  return html`${reason}${row ? ends(t, row.f, row.t) : nothing}${why ? nothing : note(missing())}`;

  function missing(): string {
    // This must be asked first: until the document is there, a missing wire says nothing about
    // whether it has a route.
    if (!read) return t('Loading…');
    return row?.rx === 'no_points'
      ? t('No route for this wire: its length comes from the rule, so there are no points to draw.')
      : t('No certain match between this wire and the routes, so no route is shown.');
  }
}

const note = (text: string) => html`<p class="wr3-note">${text}</p>`;

const ends = (t: Texts['t'], from?: string, to?: string) => html`<div class="wr3-ends">
  <span><i class="label from">${t('FROM')}</i><b class="ltr">${from || '—'}</b></span>
  <span><i class="label to">${t('TO')}</i><b class="ltr">${to || '—'}</b></span>
</div>`;

/** A length in metres, as the workshop cuts it. */
function metres(t: Texts['t'], mm: number | null | undefined): string {
  // Only null and undefined count as unknown. A length of 0 reads "0.00 m", and 1234 mm reads
  // "1.23 m".
  return mm === null || mm === undefined ? '—' : t('%m m', { m: (mm / 1000).toFixed(2) });
}

/** A cross-section; '' when it is not known. */
export const sizeText = ({ sizeMm2 }: RouteWire): string => (sizeMm2 ? `${sizeMm2} mm²` : '');

/**
 * How the drawn points came about, by the wire's `pointsAre`. The kind picks the look, an alert
 * for 'wait' and a quiet line for 'plain'; the text is still an English key that `wireView`
 * translates.
 */
const WAYS: Record<string, [kind: 'plain' | 'wait', text: string]> = {
  EPLAN: ['plain', 'EPLAN route'],
  CORRECTED: ['wait', "Corrected by Varo 3D: this path was computed, it is not EPLAN's."],
  COMPUTED: [
    'wait',
    "Computed by Varo 3D, not EPLAN's path: measured to the device, EPLAN has no route to the pin.",
  ],
  STRAIGHT: ['plain', 'A straight line: the two ends are close together.'],
};

function wireView(state: CardState, w: RouteWire): TemplateResult {
  const { t, row, placed } = state;
  // `cm` is in metres in spite of its name: 2.35 becomes 2350 mm and is shown as "2.35 m". The
  // row's length goes before the document's, but only if the row belongs to the drawn wire.
  const cut = isRow(state) && row?.cm !== undefined && row.cm !== null ? row.cm * 1000 : w.cutMm;
  const fact = (name: string, value: unknown, kind = '') =>
    html`<div class=${kind}><dt>${t(name)}</dt><dd>${value}</dd></div>`;
  const swatch = html`<i class="swatch" style="--c:${swatchFill(w.colour)}"></i>`;
  // `hasOwn` keeps a value such as "constructor" from finding an inherited member of the object.
  // An unknown or absent value gives null, and the line is left out.
  const way = Object.hasOwn(WAYS, w.pointsAre ?? '') ? WAYS[w.pointsAre!] : null;
  return html`<div>${ends(t, w.fs, w.ts)}
    <dl class="wr3-facts">
      ${fact('Colour', w.colour ? html`${swatch} ${w.colour}` : '—')}
      ${fact('Size', html`<span class="ltr">${sizeText(w) || '—'}</span>`)}
      ${fact('Route length', metres(t, w.routeMm))}
      ${fact('Slack', metres(t, w.slackMm))}
      ${fact('Door swing', metres(t, w.swingMm))}
      ${fact('Cut length', metres(t, cut), 'wr3-cut')}
    </dl>
    ${ducts(t, w.ducts ?? [])}</div>
    <div>${way ? html`<p class=${way[0] === 'wait' ? 'alert wait' : 'wr3-way'}>${t(way[1])}</p>` : nothing}
    ${w.minLengthApplied ? note(t('The minimum wire length is used here, so the wire is longer than this line.')) : nothing}
    ${placed && isDoor(w) ? note(t(doorNote(w))) : nothing}
    ${placed ? legend(t) : nothing}</div>`;
}

/**
 * Returns an English key for the caller to translate. A missing swing becomes NaN or 0 here, so it
 * gets the text that does not mention one.
 */
const doorNote = ({ swingMm }: RouteWire) =>
  Number(swingMm) > 0
    ? 'On the door. The door is shown closed and faded; the swing is in the cut length, not in the drawing.'
    : 'On the door. The door is shown closed and faded.';

function ducts(t: Texts['t'], names: readonly string[]): TemplateResult {
  if (names.length === 0) return note(t('No duct: the wire runs free.'));
  // The names keep the order they came in, with an arrow before each but the first. A button shows
  // the short name but carries the full one.
  return html`<div class="wr3-ducts"><small>${t('Ducts in order')}</small>
    ${names.map((name, i) => html`${i > 0 ? html`<i class="flip" aria-hidden="true">→</i>` : nothing}<button data-wr-duct=${name}><span class="ltr">${nameShort(name)}</span></button>`)}
  </div>`;
}

const legend = (t: Texts['t']) => html`<p class="wr3-legend">
    <span><i class="wr3-bar"></i>${t('Route')}</span><span><i class="wr3-bar duct"></i>${t('Ducts of this route')}</span>
  </p>
  ${note(t('Tap a duct on the 3D to list its wires.'))}`;
