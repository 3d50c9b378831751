// Live documents as somebody at another computer changes them while a test's page is open.
import type { SheetOp, WordOp } from '../../viewer/codoc/records.ts';
import type { CodocPosts, CodocQueries } from '../../viewer/codoc/service.ts';
import type { ServerActions } from '../server/office/codoc.ts';
import { callsOf } from '../shell/computer.ts';

/** The live documents of a room, for the manager unless `person` names somebody else. He owns the samples. */
export function liveOf(origin: string, person: Record<string, string>) {
  const call = callsOf(origin, person);
  const ask = async <Answer extends object>(m: 'GET' | 'POST', path: string, body?: object) => {
    const answer = await call<Answer>('codoc', { m, path: `codoc/${path}`, body });
    if (!answer.ok) throw new Error(`${path}: ${answer.code}`);
    return answer;
  };
  const get = <Name extends keyof CodocQueries>(name: Name, fields: CodocQueries[Name]['ask']) =>
    ask<CodocQueries[Name]['answer']>(
      'GET',
      `${name}?${new URLSearchParams(fields as Record<string, string>)}`,
    );
  const post = <Name extends keyof CodocPosts>(name: Name, fields: CodocPosts[Name]['ask']) =>
    ask<CodocPosts[Name]['answer']>('POST', name, fields);
  const client = `computer-${Math.random().toString(36).slice(2)}`;
  let count = 0;
  return {
    get,
    post,
    /** Writes at once. Like anybody who writes, he then holds the paragraph for some seconds. */
    async write(id: number, ...ops: (WordOp | SheetOp)[]) {
      const { rev } = await get('open', { id });
      const numbered = ops.map((op) => ({ ...op, c: `c${++count}` }));
      return post('sync', { id, client, rev, ops: JSON.stringify(numbered), caret: '' });
    },
    /** What the server does from now on, or to somebody's next push. */
    rules: (rules: ServerActions['codoc_rules']['ask']) => call('codoc_rules', rules),
  };
}
