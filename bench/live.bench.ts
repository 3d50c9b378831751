// A live Word document of 2,000 paragraphs in the editor: the work of one exchange after a key press, beside writing out
// every paragraph to find the change.
import type { HugeRTE } from 'hugerte';
import type { Engine } from '../viewer/codoc/engine.ts';
import type { Sequenced, WordOp, WordState } from '../viewer/codoc/records.ts';
import type { Measurement } from './measure.ts';

const PARAGRAPHS = 2000;
const KEYS = 10;

declare global {
  interface Window {
    liveBench: {
      /** Milliseconds from the session's tick until the answer is in. Throws unless it sent one change. */
      exchange(): Promise<number>;
      /** Milliseconds. */
      writeAll(): number;
    };
  }
}

/** Fills the open editor and makes it live, with a server that takes everything at once. */
function goLive(count: number): void {
  const frame = document.querySelector<HTMLIFrameElement>('.oframe')!;
  const kit = Reflect.get(frame.contentWindow!, 'hugerte') as HugeRTE;
  const editor = kit.activeEditor!;
  const text =
    'The board is built and <strong>routine-tested</strong> to IEC 61439-2 before it leaves our works.';
  const paragraph = (i: number) =>
    `<p style="text-align: justify;"><span lang="en-US">${i}. ${text}</span></p>`;
  editor.setContent(Array.from({ length: count }, (_, i) => paragraph(i)).join(''));
  editor.focus();

  const { clone, Session, wordAdapter } = window.VaroCodoc as Engine;
  const adapter = wordAdapter(editor, { kit, uid: 'bench' });
  const state = clone<WordState>(adapter.initial({}));
  const log: Sequenced<WordOp>[] = [];
  let tick = () => {};
  let answered = () => {};
  const session = new Session({
    ...{ kind: 'word', id: 1, client: 'bench', rev: 0, state, me: { eid: 1, name: 'Layla' }, adapter },
    async request(_path, { rev, ops }) {
      for (const op of JSON.parse(ops))
        log.push({ ...op, cl: 'bench', ue: 1, un: 'Layla', ut: 0, rev: log.length + 1 });
      return { ok: true, rev: log.length, ops: log.slice(rev) };
    },
    timers: {
      set(work, ms) {
        // The longer ones give an exchange up.
        if (ms < 5000) tick = work;
      },
      clear() {},
      now: () => Date.now(),
    },
    on: { people: () => answered() },
  });
  adapter.bind(state, session);
  session.start();

  window.liveBench = {
    async exchange() {
      const sent = log.length;
      const done = new Promise<void>((resolve) => {
        answered = resolve;
      });
      const start = performance.now();
      tick();
      await done;
      const time = performance.now() - start;
      if (log.length !== sent + 1) throw new Error(`${log.length - sent} changes were sent, not one`);
      return time;
    },
    writeAll() {
      const start = performance.now();
      for (const block of editor.getBody().children) editor.serializer.serialize(block);
      return performance.now() - start;
    },
  };
}

export const keystroke: Measurement = {
  name: 'live-keystroke',
  unit: 'ms',
  path: '/viewer/office/index.html?room=bench-live&src=new&mode=edit',
  async run(page, unslowed) {
    await unslowed(async () => {
      await page.frameLocator('.oframe').frameLocator('iframe').locator('body').waitFor({ timeout: 120_000 });
      await page.locator('.oframe').waitFor();
      await page.addScriptTag({ url: '/viewer/office/vendor/codoc/codoc.js' });
      await page.evaluate(goLive, PARAGRAPHS);
    });
    let ours = 0;
    for (let key = 0; key <= KEYS; key++) {
      await page.keyboard.type('x');
      const time = await page.evaluate(() => window.liveBench.exchange());
      // The first one warms the code up.
      if (key > 0) ours += time / KEYS;
    }
    return { ours, other: await page.evaluate(() => window.liveBench.writeAll()) };
  },
};
