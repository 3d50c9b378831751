/*
 * Runs the drawing's choices, the popover's lists and the check with Orvel on states that
 * drawnState builds, with answers set per path on its server. The tests of the choices call the
 * setters in sequence and compare the moves document with the window's fields, because both have
 * to name the same engine, mode and dead front. The tests of loading and checking also watch
 * overlapping calls: a list asked for twice and an answer that comes too late.
 */
import { describe, expect, it } from 'vitest';
import { drawnState } from '../../../../devapp/testing/drawing-state.ts';
import { mkT } from '../../base/texts.ts';
import { dfSrcHtml } from '../bar.ts';
import { checkOrvel, readBox } from './box-check.ts';
import { adoptChoices, setDeadFront, setEngine, setLayoutMode } from './choices.ts';
import { drawingChoice, loadTrNames, variantChoice } from './popover.ts';

describe("a drawing's choices", () => {
  it('keep the edits of each engine apart, and give them back exactly', async () => {
    const { S } = await drawnState({ panel: 'SMDB-1' });
    // A deep copy, so later changes to the document do not reach it. The alt part is blanked
    // because it holds the other engine's edits and differs after each switch.
    const edits = () => structuredClone({ ...S.moves, alt: undefined });
    S.moves.items.a = { dx: 5 };
    const onNew = edits();
    setEngine(S, 'current');
    // A layout by the current engine has no engine name, hence the undefined. The switch starts
    // with no edits of its own and counts as a change to save.
    expect([S.auto.engine, S.moves.items, S.moves.engine, S.dirty]).toEqual([undefined, {}, 'current', true]);
    Object.assign(S.moves, { removed: ['b'], placed: { c: { view: 'inside', x: 1, y: 2, rot: 0 } } });
    const onCurrent = edits();
    // Every name but 'current' selects the new engine.
    setEngine(S, 'anything');
    expect([S.auto.engine, Object.keys(S.moves.alt ?? {})]).toEqual(['new', ['current']]);
    expect(edits()).toStrictEqual(onNew);
    setEngine(S, 'current');
    expect(edits()).toStrictEqual(onCurrent);
  });

  it('leave the covers tab with the dead front, and say when it is the one that was ordered', async () => {
    const { S } = await drawnState({ panel: 'MCC-F4-DF' });
    expect(dfSrcHtml(S, mkT(null))).toContain('(from specs)');
    S.tab = 'inside_cov';
    setDeadFront(S, false);
    expect([S.tab, Boolean(S.view?.dead_front), S.moves.view_opts.inside, dfSrcHtml(S, S.T)]).toEqual([
      'inside',
      false,
      { dead_front: false },
      '',
    ]);
  });

  it('follow a restored document that names others', async () => {
    const { S } = await drawnState({ panel: 'SMDB-1' });
    const { auto } = S;
    adoptChoices(S);
    // The identical auto object shows that nothing was computed again when the document and the
    // window already agree.
    expect([S.auto === auto, S.dirty]).toEqual([true, false]);
    setEngine(S, 'current');
    setLayoutMode(S, 'drovik');
    const draft = structuredClone(S.moves);
    setLayoutMode(S, 'varo3d');
    setEngine(S, 'new');
    // Puts the document in place without the setters, as a restore would. Until adoptChoices runs,
    // the window still has the new engine and varo3d.
    S.moves = draft;
    adoptChoices(S);
    expect([S.engine, S.auto.engine, S.view?.mode]).toEqual(['current', undefined, 'drovik']);
  });
});

describe("the popover's lists", () => {
  it('hold each variant once, also the open one without a drawing', async () => {
    // The same variant comes twice, once as vk and once as variant_key, and the open 3|0 has no
    // drawing.
    const { S, server } = await drawnState({
      variant: '3|0',
      answer: { drawings: [{ vk: '9|34' }, { vk: '' }, { variant_key: '9|34' }] },
    });
    server.answers['/orveltrf/list'] = { ok: true, transforms: [{ id: '34', description: 'Steel' }, null] };
    // The second call starts before the first has its answer, and the count below shows that only
    // one request went out.
    await Promise.all([loadTrNames(S), loadTrNames(S)]);
    expect(variantChoice(S).options.map(([, text]) => text)).toEqual([
      'Panel default',
      'ABB · Steel',
      'Siemens',
      'Other material / transformation…',
    ]);
    expect(server.asked.filter((path) => path === '/orveltrf/list')).toHaveLength(1);
    expect(drawingChoice(S)).toEqual({ options: [['new', 'New drawing (#1)']], chosen: 'new' });
  });

  it('offer no new drawing beside ten', async () => {
    const drawings = Array.from({ length: 10 }, (_, slot) => ({
      id: 20 + slot,
      vk: '',
      slot,
      title: 'A',
      is_default: 1,
      status: 'saved',
    }));
    // The open drawing is the one in slot 3 with id 23. The ten options are all stored drawings,
    // with no entry for a new one.
    const { options, chosen } = drawingChoice(
      (await drawnState({ answer: { drawings, drawing: drawings[3] } })).S,
    );
    expect([options.length, options[9], chosen]).toEqual([10, ['29', '#10 · A ★ · saved'], '23']);
  });
});

describe('checking with Orvel', () => {
  const box = { w: '800', h: 1200, d: 300 };

  // Sizes and ids may come as strings and are read as numbers. On the same panel a candidate of
  // 100×100×100 gives no estimate, while one of 1200×1600×400 is taken.
  it.each<[object, object | null]>([
    [
      { explain: { enclosure: { ...box, source: 'transform_encl', trf_id: '34' } } },
      { w: 800, source: 'transform_encl', trf_id: 34 },
    ],
    [{ chosen: [null, { w: 0 }, box] }, { w: 800, source: 'orvel_explain' }],
    [{ explain: {} }, null],
    [{ source: 'website', inputs: { candidates: [{ w: 100, h: 100, d: 100 }] } }, null],
    [
      { source: 'website', inputs: { candidates: [{ w: 1200, h: 1600, d: 400 }] } },
      { w: 1200, source: 'website_estimate' },
    ],
  ])('reads the box of %j', async (answer, encl) => {
    const { S } = await drawnState({ panel: 'SMDB-1' });
    // Engine and mode are fixed because the estimate is worked out from the computed layout.
    setEngine(S, 'current');
    setLayoutMode(S, 'varo3d');
    expect(readBox(answer, S)).toMatchObject({ encl });
  });

  it('compares the box with the saved drawing, tells a failure, and drops an answer for a panel that was left', async () => {
    const { S, server } = await drawnState({
      answer: { drawing: { id: 1, facts: { encl: { w: 600, h: 1200 } } } },
    });
    // No answer is set for the path yet, so this first check fails and falls back to the general
    // message.
    await checkOrvel(S);
    expect(S.explain).toEqual({ error: 'Orvel could not be asked' });
    server.answers['/paneldraw/explain'] = { ok: true, enclosure: box };
    await checkOrvel(S);
    // The stored facts have no depth, so the drawing's side of the sentence shows two sizes and
    // the offer's three.
    expect([S.busy, S.disc.map(({ text }) => text)]).toEqual([
      '',
      ['Enclosure: drawing 600×1200, offer 800×1200×300'],
    ]);
    S.current = S.loads.begin();
    // Runs up to its first wait and has by then taken the current test of this load. The next line
    // begins another load and clears explain, so a late answer that was not dropped would show
    // there.
    const late = checkOrvel(S);
    Object.assign(S, { current: S.loads.begin(), explain: null });
    await late;
    expect(S.explain).toBeNull();
  });
});
