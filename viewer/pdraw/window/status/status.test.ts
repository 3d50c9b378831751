/*
 * Checks what the drawing window tells its user: the status items, the foot's buttons and the
 * texts that name the drawing. The status items are mostly tested on plain fact objects handed to
 * stateItems, while the foot, the list of differences and the headings run on a state that
 * drawnState builds from a given answer. The tables compare compact strings, so a changed order,
 * severity or button shows up as a changed row.
 */
import { describe, expect, it } from 'vitest';
import { drawnState } from '../../../../devapp/testing/drawing-state.ts';
import { discrepancies } from '../../drawing/discrepancies.ts';
import { busy } from '../busy.ts';
import { computeDisc } from '../redraw.ts';
import type { ShellState } from '../state.ts';
import { editButtons, outputButtons } from './foot.ts';
import { pillText, sideHeadHtml } from './heading.ts';
import { type ItemOptions, stateItems } from './items.ts';

/**
 * Without options the reader is an editor who may edit. The facts are spread last, so a row that
 * names data replaces the empty default as a whole, and an explicit undefined counts as well.
 */
function items(facts: object, options: Partial<ItemOptions> = {}) {
  return stateItems({ data: {}, ...facts }, { editor: true, canEdit: true, ...options });
}

/**
 * Flattens each item to severity, chip and button keys, with a closing "!" for an alert. A stale
 * panel that may be edited gives 'warn | Panel changed | stalereset | keepstale | !'.
 */
const brief = (...args: Parameters<typeof items>) =>
  items(...args).map(({ sev, chip, btns, alert }) =>
    [sev, chip, ...btns.map(({ pd }) => pd), ...(alert ? ['!'] : [])].join(' | '),
  );

/**
 * The fraction in the width shows that sizes are rounded for display: 800.4 is expected as 800.
 */
const box = { w: 800.4, h: 1200, d: 300 };
/**
 * Here ok is true. The same warning with ok false is expected as 'Orvel ?' in the table below, so
 * the warning counts only in an answer that succeeded.
 */
const replaced = (drawing: object) => ({ data: { orvel: { ok: true, warning: 'not_current' }, drawing } });
/**
 * Expected wherever a drawing is stored and nothing differs from it. On the phone without the
 * right to edit, the same item comes without its two buttons.
 */
const MATCHES = 'ok | Matches ✓ | relayout | explain';

describe('status items', () => {
  // An empty list means that nothing is told at all. Some rows pin a count or a precedence: two
  // entries in auto.notDrawn and one in view.notDrawn give "Not drawn 1", so the view's list wins.
  // Two lost edits make a single note, and one note with severity warn raises the whole item to
  // warn. The answer's editable flag locks as the string '0', while 1 or a null answer tells
  // nothing.
  it.each<[object, Partial<ItemOptions>, string[]]>([
    [{ data: undefined }, { editor: false }, []],
    [{ data: { stale: true } }, {}, ['warn | Panel changed | stalereset | keepstale | !']],
    [{ data: { stale: true } }, { canEdit: false }, ['warn | Panel changed | !']],
    [{ data: { stale: true }, keepStale: true }, {}, []],
    [{ orvelChg: {} }, {}, ['warn | Orvel changed — save | save | !']],
    [
      { orvelChg: {}, orvelPartial: {} },
      { canEdit: false },
      ['err | Orvel changed — save | orvelretry | orveldiscard | !'],
    ],
    [{ data: { orvel: { ok: false, warning: 'not_current' } } }, {}, ['warn | Orvel ?']],
    [{ data: { orvel: { ours: { current: '1' } } } }, {}, ['ok | In Orvel ✓']],
    [
      { data: { orvel: { ours: { current: '1' } }, drawing: { changed_since_publish: 1 } } },
      {},
      ['warn | Changes not published', MATCHES],
    ],
    [{ data: { orvel: { ours: { current: '0' } } } }, {}, ['info | Not in Orvel']],
    [replaced({ has_jpg: 1 }), {}, ['err | Replaced in Orvel | resend | !', MATCHES]],
    [replaced({ has_jpg: 0 }), {}, ['err | Replaced in Orvel | !', MATCHES]],
    [{ ...replaced({ has_jpg: 1 }), asNew: true }, {}, ['err | Replaced in Orvel | !', MATCHES]],
    [
      replaced({ has_jpg: 1 }),
      { phone: true, canEdit: false },
      ['err | Replaced in Orvel | !', 'ok | Matches ✓', 'info | View only'],
    ],
    [{ explain: { encl: box } }, {}, ['ok | Orvel box 800×1200×300']],
    [
      { explain: { encl: { ...box, d: 0, source: 'transform_encl' } } },
      {},
      ['ok | Replacement box 800×1200'],
    ],
    [{ explain: { encl: { ...box, w: 0 } } }, {}, []],
    [{ disc: discrepancies({ estimate: 1 }, {}) }, { canEdit: false }, ['info | Differences 1']],
    [
      { disc: discrepancies({ estimate: 1, not_drawn: ['Q1'] }, {}) },
      { canEdit: false },
      ['warn | Differences 2'],
    ],
    [
      { auto: { notDrawn: [{}, {}], notes: [{}] }, view: { notDrawn: [{}] } },
      {},
      ['warn | Not drawn 1', 'info | Notes 1'],
    ],
    [{ lostEdits: ['Q3', 'Q5'] }, {}, ['warn | Notes 1']],
    [{ auto: { notes: [{}, { sev: 'warn' }] } }, { editor: false }, ['warn | Notes 2', 'warn | View only']],
    [{ orvelc: { ans: { ok: true, editable: '0' } } }, {}, ['info | Locked in Orvel']],
    [{ orvelc: { ans: { ok: true, editable: 1 } } }, {}, []],
    [{ orvelc: { ans: null } }, {}, []],
  ])('of %j with %j', (facts, options, expected) => {
    expect(brief(facts, options)).toEqual(expected);
  });

  // These rows read the long sentence of the first item, so the item under test has to come first
  // for its facts. An empty error is shown as "?". The characters around #34 are Unicode direction
  // isolates, which keep the number in order inside a right-to-left sentence.
  it.each<[object, string]>([
    [{ orvelPartial: { step: 'save', error: '' } }, 'Orvel is half-changed and NOT saved (save: ?)'],
    [
      {
        data: {
          orvel: { ours: { current: 1 } },
          drawing: { published_at: '2026-11-14 09:12', published_by_name: 'Layla' },
        },
      },
      'In Orvel — the offer picture and the PDF · Published 2026-11-14 09:12 by Layla',
    ],
    [
      { explain: { website: true } },
      'Enclosure estimated by the website · Orvel will confirm the box when the offer is generated.',
    ],
    [
      { explain: { encl: { ...box, source: 'transform_encl', trf_id: 34 } } },
      'The transformation \u2068#34\u2069 replaces the enclosure: 800×1200×300',
    ],
    [{ explain: { error: 'Timeout' } }, 'Orvel could not be asked: Timeout'],
    [{ orvelc: { ans: { ok: false, code: 'released' } } }, 'released'],
  ])('tell %j in full', (facts, sentence) => {
    expect(items(facts)[0].full).toBe(sentence);
  });

  it("give the server's and the layout's texts in Arabic where they have it", () => {
    const notes = [{ en: 'One', ar: 'واحد' }, { en: 'Two' }];
    // The notes come before the lock, which the destructuring relies on. The second note has no
    // Arabic and falls back to its English text, while the lock prefers error_ar to reason.
    const [told, lock] = items(
      { auto: { notes }, orvelc: { ans: { reason: 'No', error_ar: 'لا' } } },
      { host: { lang: 'ar' } },
    );
    expect([told.lines.map(({ text }) => text), lock.title]).toEqual([['واحد', 'Two'], 'لا']);
  });

  it('list changed lines as a difference only once the notice of them is gone', async () => {
    const { S } = await drawnState({
      answer: { stale: true, lines_hash: 'b', drawing: { id: 1, lines_hash: 'a' } },
    });
    // Sets the flag on the same state and computes the differences anew. The hashes 'b' and 'a'
    // differ in both calls, so the stale flag alone decides whether lines_changed is listed.
    const codes = (stale: boolean) => {
      S.data.stale = stale;
      computeDisc(S);
      return S.disc.map(({ code }) => code);
    };
    expect([codes(true), codes(false)]).toEqual([[], ['lines_changed']]);
  });
});

describe('the foot', () => {
  // One object serves as the open drawing and as the panel's only entry, so both agree on id,
  // variant and slot.
  const saved = { id: 1, vk: '', slot: 0 };
  const editing = async () => {
    const { S } = await drawnState({ answer: { drawing: saved, drawings: [saved], me: { can_symbols: 1 } } });
    return Object.assign(S, { canEdit: true });
  };
  const buttons = (S: ShellState) => [...editButtons(S), ...outputButtons(S)];
  /** Greyed ones in brackets. */
  const row = (S: ShellState) =>
    buttons(S)
      .map(({ pd, why }) => (why ? `(${pd})` : pd))
      .join(' ');

  // Swap becomes available with two selected parts, and both it and remove are greyed with none.
  // On the sld tab the selection does not help. Running work greys everything but the editor
  // button, and without a view that button is the only one left.
  it.each<[Partial<ShellState>, string]>([
    [{}, 'relayout reset (swap) add (remove) editor jpg pdf saveas save publish'],
    [
      { sel: ['a', 'b'], asNew: true, returnTo: 'offer' },
      'relayout reset swap add remove editor jpg pdf saveback save publish',
    ],
    [
      { sel: ['a', 'b'], tab: 'sld', drawingId: 0 },
      'relayout (reset) (swap) (add) (remove) editor jpg pdf save publish',
    ],
    [
      { busy: 'x', sel: ['a'] },
      '(relayout) (reset) (swap) (add) (remove) editor (jpg) (pdf) (saveas) (save) (publish)',
    ],
    [{ canEdit: false, phone: true }, 'jpg pdf'],
    [{ view: null }, 'editor'],
  ])('with %j', async (change, expected) => {
    expect(row({ ...(await editing()), ...change })).toBe(expected);
  });

  it('offers no eleventh drawing', async () => {
    const S = await editing();
    // Slots 0 to 9 of the open variant are taken. The check on the joined text excludes a greyed
    // button too, since '(saveas)' contains the same word.
    S.data.drawings = Array.from({ length: 10 }, (_, slot) => ({ vk: '', slot }));
    expect(row(S)).not.toContain('saveas');
  });

  it('stays greyed until the last of two works has ended', async () => {
    const S = await editing();
    const save = () => buttons(S).find(({ pd }) => pd === 'save');
    // Two works overlap. Calling a returned function with a text changes the message of its work,
    // and calling it without one ends that work, so the button has to stay greyed after the first
    // ending.
    const [saving, asking] = [busy(S, 'Making…'), busy(S, 'Asking Orvel…')];
    saving('Saving…');
    asking();
    expect(save()).toMatchObject({ label: 'Saving…', why: 'Please wait — the drawing is still working.' });
    saving();
    expect(save()).toMatchObject({ label: 'Save', why: '' });
  });
});

it('names the drawing in the pill and in the side panel, where markup stays text', async () => {
  // Title and user name are written as tags to show that both arrive escaped, whereas the host's
  // own chip markup must pass unchanged.
  const drawing = { id: 5, vk: '2|4', slot: 1, title: '<b>', updated_at: '09:12', updated_by_name: '<i>' };
  const chipHtml = () => '<em>own</em>';
  const { S } = await drawnState({
    variant: '2|4',
    host: { chipHtml, stateOf: () => 'saved' },
    answer: { drawing, drawings: [drawing] },
  });
  expect(pillText(S)).toBe('Schneider · 4 · #2 ★ · <b>');
  // The stored drawing holds slot 1, shown as #2. A new one is expected as #1, because slot 0 is
  // free.
  expect(pillText({ ...S, asNew: true, isDefault: false, title: '', trNames: { 4: 'No handles' } })).toBe(
    'Schneider · No handles · #1',
  );
  // The pattern also fixes the order of the parts. Its dots do not match line breaks, so the
  // matched stretch has to be a single line.
  expect(sideHeadHtml({ ...S, dirty: true })).toMatch(
    /Not drawn.*Unsaved changes.*&lt;b&gt;.*09:12.*&lt;i&gt;/,
  );
  expect(sideHeadHtml({ ...S, qstat: { [S.orvelId()]: { status: 'saved' } } })).toContain('<em>own</em>');
});
