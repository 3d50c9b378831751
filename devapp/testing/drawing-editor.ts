// A drawing editor without a page, for tests in Node.js: a sample panel, drawn and taken up.
import type { EditedDrawing, EditorOptions } from '../../viewer/pdraw/editor/contract.ts';
import { apply, openHistory, rebuildIdx } from '../../viewer/pdraw/editor/editing.ts';
import { curView } from '../../viewer/pdraw/editor/selection.ts';
import { fit as fitPage } from '../../viewer/pdraw/editor/stage/camera.ts';
import { createEditor } from '../../viewer/pdraw/editor/state.ts';
import { sld } from '../../viewer/pdraw/layout/single-line.ts';
import { migrateMoves } from '../../viewer/pdraw/moves/apply-moves.ts';
import { emptyMoves } from '../../viewer/pdraw/moves/loading.ts';
import { viewPage } from '../../viewer/pdraw/pages/page.ts';
import { samplePanel } from '../sample/offer/panels.ts';
import { drawPanel } from './drawing.ts';

/** The editor on the Inside tab, with the toasts that it showed and the changes that it reported. */
export function editorOn(panel = 'SMDB-1', options: EditorOptions = {}, lang = 'en') {
  const data = samplePanel(panel).record;
  const drawn = drawPanel(data, { engine: 'current' });
  const S: EditedDrawing = {
    ...drawn,
    data,
    variant: '',
    slot: 0,
    logo: null,
    engine: 'current',
    layoutMode: '',
    deadFront: null,
    sld: sld(drawn.model, drawn.rules, drawn.lib),
    moves: migrateMoves(emptyMoves()),
    view: null,
    sel: [],
    tab: 'inside',
    dirty: false,
  };
  const toasts: [text: string, kind?: string][] = [];
  const changes: string[] = [];
  const host = { lang, toast: (text: string, kind?: string) => void toasts.push([text, kind]) };
  const editor = createEditor(S, host, { onChange: (kind) => changes.push(kind), ...options });
  openHistory(editor);
  rebuildIdx(editor);
  apply(editor);
  return { editor, S, toasts, changes };
}

/** The same with a stage of so many pixels, which shows the whole view as it does when the tab is opened. */
export function editorAsOpened(panel: string, tab: 'front' | 'inside', [cw, ch]: readonly [number, number]) {
  const opened = editorOn(panel);
  const { editor, S } = opened;
  S.tab = tab;
  editor.x.page = viewPage(curView(editor)!, S.lib);
  editor.x.cams[tab] = fitPage(editor.x.page, cw, ch);
  return opened;
}
