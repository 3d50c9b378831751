// The marking layer of both workshop screens: it draws the team marks over the page picture and turns a finger's
// strokes into new ones. What the screens do differently is in their `MarkingHost`.
import './marking.css';
import type { Failure } from '../../kit/failure.ts';
import { boxAround, boxOf, type Point, summed } from '../../kit/geometry.ts';
import { drawn, nothing, render } from '../../kit/markup.ts';
import { createPoll } from '../../kit/poll.ts';
import { letRepeat } from '../../kit/second-taps.ts';
import { isolated, ltr } from '../../kit/texts.ts';
import type { Toast } from '../../kit/toast.ts';
import type { MarkActions } from '../../marks/actions.ts';
import { COLORS } from '../../marks/colours.ts';
import { r2 } from '../../marks/geometry.ts';
import { newMarkId, utcSecond } from '../../marks/new-mark.ts';
import type { PageWord } from '../../marks/printed-words.ts';
import type { TeamMark } from '../../marks/record.ts';
import { rnLabel } from '../../marks/renumber.ts';
import { isDrawn, nextVisibility, visibility } from '../../marks/visibility.ts';
import { workshopCalls } from '../calls.ts';
import { haptic } from '../feedback.ts';
import type { DrawHook } from '../picture/gestures.ts';
import type { PictureViewer } from '../picture/viewer.ts';
import type { PagePicture } from '../record.ts';
import {
  type ControlsHost,
  type MarkingTool,
  markingBar,
  markingButton,
  mkAsk,
  mkAskRemove,
  VISIBILITIES,
  visibilityButton,
} from './controls.ts';
import { changeBox, mkHit, type NumberedMark, rectOf, shapeOf, toPdf } from './geometry.ts';
import { boxSvg, lineSvg, markSvg } from './shapes.ts';
import { createMarkStore } from './store.ts';

letRepeat('data-mk', 'undo');

/** A page of the submittal with its picture. */
export interface MarkedPage {
  pp: number;
  picture: PagePicture;
}

export interface MarkingHost extends ControlsHost {
  V: Pick<PictureViewer, 'draw' | 'scale' | 'busy' | 'markLayer' | 'keepClear'>;
  toast: Toast;
  errOf(answer: Failure | null, fallback: string): string;
  /** Elements in the drawing's pane, for the bar and for the time of the last read. */
  bar: HTMLElement;
  stamp: HTMLElement;
  /** From the configuration: whether marks are offered at all, and who the user is. */
  offered: boolean;
  eid: number;
  me: string;
  /** The page whose marks are drawn and made; null while the viewer shows none, or another. */
  page(): MarkedPage | null;
  /** The screen's own reason, in English, why nothing can be marked now; '' for none. */
  refusal?(): string;
  /** The drawing is out of sight, so nothing is read. */
  hidden?(): boolean;
  /** With it the Renumber tool is offered, and renumber marks show their change. Points are picture px. */
  renumber?: { wordAt(point: Point): PageWord | null; ask(word: PageWord): void };
  /** Something changed that `mvBtn`, `mkBtn`, `on` or the page's marks tell. */
  onChange(): void;
  /** Whether changes wait to be sent. */
  onUnsent(any: boolean): void;
}

export type Marking = ReturnType<typeof createMarking>;

/** The finger that is drawing: where it went down, where it is, and the points of a line. */
interface Stroke {
  tool: MarkingTool;
  page: MarkedPage;
  a: Point;
  b: Point;
  points: Point[];
  word: PageWord | null;
}

const POLL_MS = 5000;
/** The sheet of a renumber waits for the click that may follow the tap. */
const RENUMBER_MS = 350;
/** Screen px: between a line's points, the least side of a box, and the most that a tap moves. */
const LINE_STEP = 2;
const LEAST_BOX = 6;
const TAP_SLOP = 14;

const KINDS = { ink: 'ink', box: 'highlight', pin: 'comment' } as const;

export function createMarking(host: MarkingHost) {
  const { V, t, toast } = host;
  const labelled = host.renumber !== undefined;
  const store = createMarkStore({
    call: workshopCalls<MarkActions>(),
    eid: () => host.eid,
    onChange: mkPaint,
    onRefused: refuseRemoval,
  });
  const { MK } = store;
  const [saved, live] = [0, 1].map(() => document.createElementNS('http://www.w3.org/2000/svg', 'g'));
  let on = false;
  let tool: MarkingTool = 'ink';
  let color: string = COLORS[0];
  let stroke: Stroke | null = null;
  let frame = 0;
  /** What is painted and what the host was last told: reads come every few seconds and mostly change neither. */
  let painted = '';
  let told = '';
  /** The user has been told that a save failed while the bar was away. */
  let warned = false;

  V.markLayer.append(saved, live);
  host.bar.classList.add('marking-bar');
  host.stamp.classList.add('marking-stamp');

  /** So many screen px in picture px. */
  const px = (screen: number) => screen / Math.max(0.05, V.scale());
  const aidOf = ({ picture }: MarkedPage) => picture.archiver_id ?? 0;

  /** The page, if marks can stand on it. */
  function markable(): MarkedPage | null {
    const page = host.page();
    return page && !page.picture.rot && MK.aid && aidOf(page) === MK.aid ? page : null;
  }

  /** Why marking is not available, in English; '' when it is. */
  function mkWhy(): string {
    if (!host.offered || MK.off) return 'Marking up is not available on this server yet.';
    const refusal = host.refusal?.();
    if (refusal) return refusal;
    if (host.page()?.picture.rot)
      return 'This page is turned in the PDF — mark it up in the submittal itself.';
    return markable() ? '' : 'The submittal page is not open yet.';
  }

  /** The page's marks that are drawn. Hidden ones keep their numbers. */
  function shownOn({ pp }: MarkedPage): NumberedMark[] {
    return store
      .mkAll()
      .filter((mark) => mark.page === pp)
      .map((mark, i) => ({ mark, number: i + 1 }))
      .filter(({ mark }) => isDrawn(store.mkIsMine(mark), on));
  }

  function lookOf({ mark, number }: NumberedMark) {
    const author = mark.author || (store.mkIsMine(mark) ? host.me : '');
    const title =
      labelled && mark.rn
        ? [`${number}. ${rnLabel(mark.rn, t)}`, author].filter(Boolean).join(' — ')
        : [author, mark.text || `${t('Mark')} ${number}`].filter(Boolean).join(': ');
    return { author, title, labelled };
  }

  function paintMarks() {
    const page = markable();
    const shown = page ? shownOn(page) : [];
    const markup = String(drawn`${shown.map((one) => markSvg(page!.picture, one, lookOf(one)))}`);
    if (markup === painted) return;
    // `drawn` has escaped every value.
    saved.innerHTML = painted = markup;
    // A change is written just where the label of its wire would stand.
    const changes = shown.filter(({ mark }) => shapeOf(mark, labelled) === 'change');
    V.keepClear(changes.map(({ mark }) => changeBox(page!.picture, mark)));
  }

  function paintStroke() {
    cancelAnimationFrame(frame);
    frame = 0;
    const line = stroke?.tool === 'ink' && lineSvg(stroke.points, color);
    const box = stroke?.tool === 'box' && boxSvg(boxOfStroke(stroke), color, 'mk-box drawing');
    live.innerHTML = String(line || box || '');
  }

  function mkBar() {
    host.bar.hidden = !on;
    host.bar.parentElement?.classList.toggle('marking', on);
    const error = host.errOf(MK.err, 'Please try again.');
    const view = { tool, color, renumbers: labelled, canUndo: !!store.lastMine(), state: MK.state, error };
    render(on ? markingBar(host, view) : nothing, host.bar);
  }

  /** Why marks are not saved, while the bar is not there to say it; else ''. */
  const unseenFailure = () =>
    !on && MK.err && store.unsent() ? `${t('Not saved:')} ${host.errOf(MK.err, 'Please try again.')}` : '';

  function mkStamp() {
    const failure = unseenFailure();
    host.stamp.hidden = (!failure && (MK.off || !MK.at)) || host.hidden?.() === true;
    host.stamp.classList.toggle('failed', failure !== '');
    const time = MK.at?.toTimeString().slice(0, 8) ?? '';
    render(failure ? `✏ ${failure}` : `↻ ${t('Last refreshed %t', { t: ltr(time) })}`, host.stamp);
  }

  /** Once, not at every retry: who leaves the screen now loses the marks. */
  function warnOfFailure() {
    const failure = unseenFailure();
    if (!failure) warned = false;
    if (!failure || warned || MK.busy) return;
    warned = true;
    toast(`✏ ${failure}`, 'err');
  }

  /** Brings everything up to date. The screen calls it whenever the page in its viewer comes, goes or changes. */
  function mkPaint() {
    followPage();
    paint();
  }

  /** The marks are those of the page's own submittal, and what cannot go on there ends. */
  function followPage() {
    const page = host.page();
    if (host.offered && page && aidOf(page) && aidOf(page) !== MK.aid) store.switchTo(aidOf(page));
    if (stroke && (stroke.page.pp !== page?.pp || aidOf(stroke.page) !== MK.aid)) mkDraw.cancel();
    // After a failed save the bar stays, to say so.
    if (MK.off && MK.state !== 'err') setOn(false);
  }

  /** Changes nothing but the screen, and tells the host what it shows. */
  function paint() {
    paintMarks();
    mkBar();
    mkStamp();
    warnOfFailure();
    host.onUnsent(store.unsent());
    const all = store.mkAll();
    const now = JSON.stringify([
      on,
      mkWhy(),
      visibility(),
      all.length > 0,
      all.filter((mark) => mark.page === host.page()?.pp),
    ]);
    if (now === told) return;
    told = now;
    host.onChange();
  }

  function setOn(next: boolean) {
    on = next;
    V.draw = on ? mkDraw : null;
    if (!on) mkDraw.cancel();
  }

  /** Switches marking on, or says why not; switching off sends what waits. */
  function mkOn(next: boolean) {
    const why = next ? mkWhy() : '';
    if (why) return toast(t(why), 'warn');
    setOn(next);
    if (!on) store.mkFlush();
    else if (!MK.loaded) void store.mkLoad();
    paint();
  }

  /** Makes a mark on the page and has it saved. */
  function mkNew(
    page: MarkedPage,
    made: keyof typeof KINDS,
    rect: TeamMark['rect'],
    extra: Partial<TeamMark> = {},
  ) {
    haptic();
    const mark: TeamMark = {
      id: newMarkId(),
      page: page.pp,
      page_label: String(page.pp),
      tool: made,
      kind: KINDS[made],
      color,
      width: 2,
      text: '',
      rect,
      points: [],
      created: utcSecond(),
      author: '',
      ...extra,
    };
    store.mkCommit(mark, aidOf(page));
  }

  function refuseRemoval(mark: TeamMark | undefined) {
    const author = mark?.author ? isolated(mark.author) : t('its author');
    toast(t('Only %a or the group leader can remove this mark.', { a: author }), 'warn');
  }

  async function removeAt(page: MarkedPage, at: Point) {
    const hit = mkHit(page.picture, shownOn(page), at, px(1), labelled);
    if (!hit) return toast(t('No mark here — tap on a mark’s line, box or pin.'), 'warn');
    if (!store.mkCanRemove(hit.mark)) {
      haptic('long');
      return refuseRemoval(hit.mark);
    }
    haptic();
    if (!(await mkAskRemove(host, hit, labelled))) return;
    haptic('long');
    toast(t('Mark removed.'), 'ok');
    store.mkRemove(hit.mark.id, aidOf(page));
  }

  async function pinAt(page: MarkedPage, at: Point) {
    const [X, Y] = toPdf(page.picture, at);
    const text = await mkAsk(host);
    if (text !== null) mkNew(page, 'pin', [r2(X - 4), r2(Y - 4), r2(X + 4), r2(Y + 4)], { text });
  }

  function renumberLater({ page, word }: Stroke) {
    setTimeout(() => {
      if (on && tool === 'renum' && host.page()?.picture === page.picture) host.renumber?.ask(word!);
    }, RENUMBER_MS);
  }

  const boxOfStroke = ({ a, b }: Stroke) => boxOf(a.x, a.y, b.x, b.y);

  function finish(ended: Stroke) {
    const { page, a, b, points } = ended;
    const tapped = summed(a, b) <= px(TAP_SLOP);
    switch (ended.tool) {
      case 'erase':
        if (tapped) void removeAt(page, a);
        break;
      case 'renum':
        if (tapped) renumberLater(ended);
        break;
      case 'pin':
        void pinAt(page, a);
        break;
      case 'box':
        if (Math.min(Math.abs(b.x - a.x), Math.abs(b.y - a.y)) > px(LEAST_BOX))
          mkNew(page, 'box', rectOf(page.picture, boxOfStroke(ended)));
        break;
      case 'ink':
        if (points.length > 1) {
          const rect = rectOf(page.picture, boxAround(points.map(({ x, y }) => [x, y, x, y]))!);
          mkNew(page, 'ink', rect, { points: points.map((point) => toPdf(page.picture, point)) });
        }
    }
  }

  const mkDraw: DrawHook = {
    down(at) {
      const page = markable();
      const word = page && tool === 'renum' ? (host.renumber?.wordAt(at) ?? null) : null;
      if (!page || (tool === 'renum' && !word)) return false;
      stroke = { tool, page, a: at, b: at, points: [at], word };
      return true;
    },
    move(at) {
      if (!stroke) return;
      stroke.b = at;
      if (stroke.tool === 'ink' && summed(stroke.points.at(-1)!, at) > px(LINE_STEP)) stroke.points.push(at);
      frame ||= requestAnimationFrame(paintStroke);
    },
    up() {
      const ended = stroke;
      mkDraw.cancel();
      if (ended) finish(ended);
    },
    cancel() {
      stroke = null;
      paintStroke();
    },
  };

  function mvStep() {
    if (store.mkAll().length === 0) return toast(t('No marks on this drawing yet'), 'warn');
    toast(t(VISIBILITIES[nextVisibility()].toast));
    haptic();
    paint();
  }

  function mkUndo() {
    const id = store.lastMine();
    if (!id) return;
    haptic('long');
    store.mkRemove(id, MK.aid);
  }

  /** A button with this `data-mk` was pressed. */
  function mkClick(value: string) {
    const [command, choice] = value.split(':');
    if (command === 'on' || command === 'done') return mkOn(command === 'on' && !on);
    if (command === 'vis') return mvStep();
    if (command === 'undo') return mkUndo();
    if (command === 'tool') tool = choice as MarkingTool;
    else color = choice;
    haptic();
    mkBar();
  }

  // No read lands in the middle of the user's work. A first read that failed, for want of signal, is repeated too.
  const working = () => stroke !== null || store.saving() || host.sheet.now !== null || V.busy();
  createPoll({
    every: POLL_MS,
    ask: store.mkLoad,
    skip: () => working() || host.hidden?.() === true,
    whenShown: 'wait',
  }).start();
  window.addEventListener('pagehide', store.mkFlush);
  document.addEventListener('visibilitychange', () => document.hidden && store.mkFlush());
  mkBar();
  mkStamp();

  return {
    /** Marking is switched on. */
    get on() {
      return on;
    },
    mkOn,
    mkPaint,
    mkClick,
    mkNew,
    mkAll: store.mkAll,
    /** Sends what waits, without waiting for the answer: before the screen is left. */
    mkFlush: store.mkFlush,
    /** The two buttons for the tools column; nothing where marks are not offered. */
    mvBtn: () => (host.offered ? visibilityButton(host, visibility(), store.mkAll().length > 0) : nothing),
    mkBtn: () => (host.offered ? markingButton(host, on, mkWhy()) : nothing),
  };
}
