// The tool strip, the status line, the popovers' changes and the draft's offer, without a page.
import { afterEach, describe, expect, test, vi } from 'vitest';
import { editorOn } from '../../../../devapp/testing/drawing-editor.ts';
import { attributesOf } from '../../../../devapp/testing/template-text.ts';
import { draftKey, writeDraft } from '../autosave.ts';
import { hideSel } from '../commands/removal.ts';
import { documentText, edit, undo } from '../editing.ts';
import { createText } from '../gestures/draw.ts';
import { curView, select } from '../selection.ts';
import type { Modifiers } from '../stage/snapping.ts';
import { k100, m2s } from '../stage/viewport.ts';
import { hintText } from '../tools.ts';
import {
  askAboutDraft,
  discardDraft,
  findDraft,
  offerDraft,
  restoreDraft,
  shownTime,
} from './draft-banner.ts';
import { changeDimensions, changeStyle, POPOVERS } from './popovers.ts';
import { positionText, scaleText } from './status-line.ts';
import { stripContent } from './strip.ts';

// The draft tests replace `localStorage` and the time zone; without this they would leak into the
// tests that follow.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

test('the strip offers what the tab allows, and a greyed button says why', () => {
  const { editor, S } = editorOn();
  const commands = () => attributesOf(stripContent(editor), 'data-ed');
  // The title carries the reason on a second line, after the label with its count.
  expect(attributesOf(stripContent(editor), 'title')).toContain(
    'Undo the last change — Undo (Ctrl+Z) · 0\nNothing to undo yet.',
  );
  expect(commands().slice(-4)).toEqual(['snap', 'grid', 'menu:dims', 'menu:style']);
  // Hiding one feeder gives both counts something to show: one step to undo and one hidden part.
  select(editor, [curView(editor)!.items.find(({ role }) => role === 'feeder')!.pid]);
  hideSel(editor);
  expect(attributesOf(stripContent(editor), 'aria-label')).toEqual(
    expect.arrayContaining(['Undo (Ctrl+Z) · 1', 'Show hidden (1)']),
  );
  // The hidden part is not in this view, so its menu has to go when the tab changes.
  S.tab = 'front';
  expect(commands()).not.toContain('menu:hidden');
  S.tab = 'sld';
  // With a way to maximise given, the single-line tab keeps the four zoom commands and "enlarge",
  // and nothing that edits.
  editor.opts.maximize = () => {};
  expect([commands(), hintText(editor)]).toEqual([['zout', 'zin', 'fit', 'z100', 'enlarge'], 'View only']);
});

test('the status line counts y upwards in a view and downwards on the sheets', () => {
  const { editor, S } = editorOn();
  const { x } = editor;
  // Nothing is hovered and no page is laid out yet, and both texts must be empty rather than show
  // zeros.
  expect([positionText(editor), scaleText(editor)]).toEqual(['', '']);
  // Works backwards: the hover point is computed from a position in millimetres, so the status
  // line has to return that position. Half of `k100` must read as 50 %. The x of -0.2 rounds to
  // negative zero, which has to print as "0".
  const lookAt = (tab: string, y: number) => {
    S.tab = tab;
    x.page = { w: 1, h: 1, lwScale: 1, tx: 30, ty: 40, stacked: tab === 'sheets' };
    x.cams[tab] = { x: 5, y: 5, k: k100(editor) / 2 };
    x.hover = m2s(editor, [-0.2, y]);
    return [positionText(editor), scaleText(editor)];
  };
  // A point 7 mm short of the view's height, measured from the top, lies 7 mm above its bottom
  // edge.
  expect(lookAt('front', S.view!.views.front.h - 7)).toEqual([
    'x 0 · y 7 mm',
    expect.stringMatching(/^1 : [2-9] · 50 %$/),
  ]);
  expect(lookAt('sld', S.sld.h)).toEqual(['x 0 · y 0 mm', '1 : 1 · 50 %']);
  // On the stacked sheets y is shown as it is, and the scale is left out because no single one
  // applies.
  expect(lookAt('sheets', 7)).toEqual(['x 0 · y 7 mm', '50 %']);
});

test('"none" drops the sets chosen by hand, and any set ends it; the ends and units are the open view\'s', () => {
  const { editor, S } = editorOn();
  const ticked = () => {
    // The two lists come from the same template and are paired by position: the flag at index i
    // belongs to the key at index i.
    const [keys, on] = ['data-dm', '\\.checked'].map((name) => attributesOf(POPOVERS.dims(editor), name));
    return keys.filter((_, i) => on[i] === 'true');
  };
  changeDimensions(editor, 'set:overall', false);
  changeDimensions(editor, 'set:none', true);
  // The earlier choice for "overall" is gone, not merely overridden, so `none` is the only entry
  // left.
  expect([S.moves.auto_dims, ticked()]).toEqual([{ none: true }, ['set:none', 'style:arrow']]);
  // Choosing a set removes `none`, and the sets that are on by default are ticked again beside the
  // chosen one.
  for (const key of ['set:zones', 'style:tick', 'units:mm']) changeDimensions(editor, key, true);
  expect(ticked()).toEqual(['set:overall', 'set:sections', 'set:zones', 'style:tick', 'units:mm']);
  // The style went to the open view's options only, so the front view has none.
  expect([S.moves.auto_dims, S.moves.view_opts.front?.dim_style]).toEqual([{ zones: true }, undefined]);
  changeDimensions(editor, 'style:arrow', true);
  changeDimensions(editor, 'units:mm', false);
  // Going back to the default style and switching the units off removes the entries instead of
  // storing them.
  expect(S.moves.view_opts.inside).toEqual({});
});

test('Fill brings back the colour that was used last', () => {
  const { editor } = editorOn();
  // Switching on for the first time gives the default colour. "#ABC" is kept in lower case,
  // switching off empties the field, and switching on again must return "#abc" and not the
  // default.
  const fills = (
    [
      ['fon', true],
      ['f', '#ABC'],
      ['fon', false],
      ['fon', true],
    ] as const
  ).map(([field, value]) => {
    changeStyle(editor, field, value);
    return editor.x.style.f;
  });
  expect(fills).toEqual(['#fff59d', '#abc', '', '#abc']);
});

describe('a draft', () => {
  // A map takes the place of `localStorage`, and its size shows whether the draft was kept. The
  // draft is written after the editor opens, because both its key and its moves come from that
  // editor.
  function withDraft(draft: (moves: object) => unknown) {
    const stored = new Map<string, string>();
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => stored.get(key),
      setItem: (key: string, text: string) => stored.set(key, text),
      removeItem: (key: string) => stored.delete(key),
    });
    const onChoices = vi.fn();
    const opened = editorOn('SMDB-1', { onChoices });
    stored.set(draftKey(opened.editor), JSON.stringify(draft(opened.S.moves)));
    return { ...opened, stored, onChoices };
  }
  // An empty `base` matches the save of the editor under test; tests that need an older draft
  // replace it.
  const changed = (moves: object) => ({
    at: 'then',
    base: '',
    moves: { ...moves, auto_dims: { zones: true } },
  });

  // The last column counts what remains in storage. In the third case `removed: 7` is no valid
  // list, and once it is put right the draft equals the document and is deleted. In the fourth,
  // `moves` is an array, so the draft is neither offered nor deleted.
  test.each([
    ['that differs is offered', changed, { at: 'then', older: false }, 1],
    [
      'of another save is older',
      (moves: object) => ({ ...changed(moves), base: '2026' }),
      { older: true },
      1,
    ],
    [
      'that is the same once migrated is removed',
      (moves: object) => ({ moves: { ...moves, removed: 7 } }),
      null,
      0,
    ],
    ['without moves stays, and is not offered', () => ({ moves: [] }), null, 1],
  ])('%s', (_, draft, offer, kept) => {
    const { editor, stored } = withDraft(draft);
    expect([findDraft(editor), stored.size]).toMatchObject([offer, kept]);
  });

  test('is restored once, as one step, and the window is told of its other choices', () => {
    const { editor, S, changes, onChoices } = withDraft((moves) =>
      changed({ ...moves, view_opts: { inside: { dead_front: true } } }),
    );
    offerDraft(editor);
    restoreDraft(editor);
    // The second call must do nothing: the expected changes hold a single "restore".
    restoreDraft(editor);
    expect([S.moves.auto_dims, S.dirty, changes]).toEqual([{ zones: true }, true, ['restore']]);
    expect(onChoices).toHaveBeenCalledOnce();
    undo(editor);
    // One undo takes back the dimensions, but the view option from the draft stays, so it is not
    // part of that step.
    expect([S.moves.auto_dims.zones, S.moves.view_opts.inside]).toEqual([false, { dead_front: true }]);
  });

  test("keeps its place while it is offered, and Discard gives it to this visit's changes", () => {
    const { editor, stored } = withDraft(changed);
    offerDraft(editor);
    // The stored text before any change, for comparison after the next write.
    const [offered] = stored.values();
    edit(editor, 'auto-dims', (moves) => (moves.auto_dims.devices = true));
    // While the offer stands, writing must not replace the stored draft, or the user could lose
    // what is being offered.
    writeDraft(editor);
    expect([...stored.values()]).toEqual([offered]);
    discardDraft(editor);
    expect([stored.size, editor.x.draftData]).toEqual([0, null]);
    // With the offer gone, the same call now stores this visit's document under the same key.
    writeDraft(editor);
    expect(stored.get(draftKey(editor))).toContain(documentText(editor));
  });

  test('is asked about at the first change, and after a placed text at the end of its typing', () => {
    const { editor } = withDraft((moves) => ({ ...changed(moves), base: '2026' }));
    const confirm = vi.fn();
    Object.assign(editor.host, { confirm });
    // The same connection that `connectStrip` makes, so the question is tried at each change.
    editor.events.on('changed', () => askAboutDraft(editor));
    offerDraft(editor);
    editor.x.tool = 'text';
    createText(editor, {} as Modifiers, [100, 100]);
    // The text is already in the document, yet nothing may be asked, since a question now would
    // interrupt the typing.
    expect([editor.S.moves.shapes.inside?.length, confirm.mock.calls.length]).toEqual([1, 0]);
    // Filling in the words is the change that ends the typing, and the question must follow
    // exactly once.
    edit(editor, 'text', ({ shapes }) => Object.assign(shapes.inside![0], { text: 'Spare' }));
    expect(confirm.mock.calls).toEqual([
      [expect.stringContaining('(made before the last save)'), expect.anything(), expect.anything()],
    ]);
  });

  test('shows its time as the device reads it', () => {
    vi.stubEnv('TZ', 'Asia/Riyadh');
    // Riyadh is three hours ahead of UTC, so 08:07 reads 11:07. A text that is no date comes back
    // as it was.
    expect(['2026-03-05T08:07:00.000Z', '<b>', ''].map(shownTime)).toEqual(['2026-03-05 11:07', '<b>', '']);
  });
});
