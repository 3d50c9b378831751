// A drawing window's state without a page, for tests in Node.js: the server's answers are the test's own.
import type { ApiResult, Host } from '../../viewer/pdraw/base/host.ts';
import { openDrawing } from '../../viewer/pdraw/drawing/compute.ts';
import { fetchPanel } from '../../viewer/pdraw/drawing/fetch.ts';
import type { PanelAnswer } from '../../viewer/pdraw/drawing/record.ts';
import { freshState, type OpenOptions } from '../../viewer/pdraw/window/state.ts';
import { samplePanel } from '../sample/offer/panels.ts';
import { sampleSymbols } from '../sample/symbols/index.ts';
import './drawing.ts';

export interface StateOptions extends OpenOptions {
  /** A sample panel's name; the small DB unless given. */
  panel?: string;
  /** What the server's answer has besides the panel's record. */
  answer?: Partial<PanelAnswer> & Record<string, unknown>;
  host?: Partial<Host>;
}

/** Before its first load. `server.answers` may be changed, by path; `server.asked` lists the calls. */
export function unloadedState({ panel = 'DB-GF', answer, host, ...options }: StateOptions = {}) {
  const { id, record } = samplePanel(panel);
  const server = {
    asked: [] as string[],
    answers: {
      '/paneldraw/symbols': { ok: true, symbols: sampleSymbols() },
      '/paneldraw/panel': { ...record, ...answer },
    } as Record<string, object | Promise<object>>,
  };
  const api = async (path: string) => {
    server.asked.push(path);
    return structuredClone((await server.answers[path.split('?')[0]]) ?? { ok: false }) as ApiResult;
  };
  return { S: freshState({ lang: 'en', api, ...host } as Host, { orvel_id: id, ...options }), server };
}

/** With its panel drawn, and no editor. */
export async function drawnState(options: StateOptions = {}) {
  const made = unloadedState(options);
  await fetchPanel(made.S);
  openDrawing(made.S, options.dead_front);
  return made;
}
