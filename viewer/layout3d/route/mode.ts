// Route mode: the way of one wire after the other through the panel on the stage.
import { nothing, render } from '../../kit/markup.ts';
import { letRepeat } from '../../kit/second-taps.ts';
import { createTexts, type Texts } from '../../kit/texts.ts';
import type { PanelView } from '../../scene/contract.ts';
import type { RouteDocument, RouteWire } from '../../scene/route-record.ts';
import type { Vec3 } from '../../scene/vectors.ts';
import type { Layout3dActions } from '../actions.ts';
import { AR } from './arabic.ts';
import { cardView, type RouteRow } from './card.ts';
import type { RouteOptions, RouteSession } from './contract.ts';
import { type DuctList, listView } from './duct-list.ts';
import { guard, outside, within } from './fit.ts';
import { eyeOn, inSight } from './framing.ts';
import { EndLabel } from './labels.ts';
import { RouteScene } from './scene.ts';
import { CFG } from './settings.ts';
import { listen, unlisten } from './view-hooks.ts';

type Answer = Layout3dActions['l3d_routes']['answer'];

/** From a new model to the route on it, ms: by then the page has told which panel it is. */
const SETTLE = 120;

letRepeat('data-wr', 'prev', 'next');

/** Shows the route of the wire that the page was opened for. */
export const open = (options: RouteOptions): RouteSession => new RouteMode(options);

class RouteMode implements RouteSession {
  private data: RouteDocument | null = null;
  /** The row of the workshop's list, and the wire drawn; a wire from a duct's list may have no row. */
  private row: RouteRow | null;
  private w: RouteWire | null = null;
  private list: DuctList | null = null;
  /** Why nothing can be drawn. */
  private why = '';
  private framed = false;
  private folded = false;
  private dead = false;
  private again: ReturnType<typeof setTimeout> | undefined;

  private readonly t: Texts['t'];
  private readonly view: PanelView;
  private readonly scene: RouteScene;
  private readonly card = document.createElement('section');
  private readonly listPlace = document.createElement('section');
  private readonly labels: [EndLabel, EndLabel];
  private readonly rows: readonly RouteRow[];
  /** Where a key stands in the rows; which wire of the document has a list key, or a key of its own. */
  private readonly posOf: ReadonlyMap<string, number>;
  private byK = new Map<string, number>();
  private byKey = new Map<string, number>();

  constructor(private readonly o: RouteOptions) {
    const texts = createTexts(AR);
    texts.speak(o.lang === 'ar' ? 'ar' : 'en');
    this.t = texts.t;
    this.view = o.S.view!;
    this.scene = new RouteScene(this.view, o.S);
    this.rows = o.cfg.rows ?? [];
    this.posOf = new Map(this.rows.map((row, i) => [row.k, i]));
    this.row = this.rows[this.posOf.get(o.cfg.k) ?? -1] ?? null;
    this.labels = [new EndLabel(o.stage, this.t('FROM'), 'from'), new EndLabel(o.stage, this.t('TO'), 'to')];
    this.card.className = 'wr3-card';
    this.listPlace.className = 'wr3-list';
    this.listPlace.hidden = true;
    for (const place of [this.card, this.listPlace]) {
      place.addEventListener('click', (event) => this.clicks(event));
      // A touch here never turns the model behind it.
      for (const name of ['pointerdown', 'pointerup', 'touchstart', 'touchend'])
        place.addEventListener(name, (event) => event.stopPropagation(), { passive: true });
      o.stage.append(place);
    }
    o.stage.classList.add('wr3-on');
    this.view.seeAll = true;
    this.paintCard();
    void this.read();
  }

  alive(): boolean {
    return !this.dead && !this.view.dead;
  }

  private async read(): Promise<void> {
    const { bridge, cfg } = this.o;
    if (cfg.data) this.start(cfg.data as Answer);
    else this.start(await bridge.call<Answer>('l3d_routes', { loc: cfg.loc }));
  }

  private start(answer: (Answer & { ok?: boolean; error?: string }) | undefined): void {
    if (this.dead) return;
    this.data = answer ?? {};
    const { state, reason } = this.data;
    // Without a reason the sentence ends before its colon.
    const because = (text: string) => this.t(text, { r: reason ?? '' }).replace(/: $/, '.');
    if (!answer || answer.ok === false) this.why = answer?.error || this.t('Could not load.');
    else if (state === 'skipped') this.why = because('No route for this panel type: %r');
    else if (state === 'refused') this.why = because('Varo 3D could not give the routes of this panel: %r');
    else if (state !== 'ok') this.why = this.t('There are no routes for this panel.');
    if (this.why) {
      this.paintCard();
      return;
    }
    for (const [i, { k, wireKey }] of this.wires.entries()) {
      if (k) this.byK.set(k, i);
      this.byKey.set(wireKey, i);
    }
    const { S, cfg } = this.o;
    cfg.data = this.data;
    // While the routes were on their way, the view may have been lost or another panel chosen.
    if (this.view.dead) return;
    if (S.cur?.exportId !== Number(cfg.exportId)) {
      this.giveWay();
      return;
    }
    listen(this.view, this);
    this.place();
    this.makeCurrent(this.row);
  }

  private get wires(): readonly RouteWire[] {
    return this.data?.wires ?? [];
  }

  /** Puts the overlay on the model, unless the document doesn't fit it. */
  private place(): void {
    const data = this.data!;
    const G = this.scene.place(data);
    const mm = (distance: number) => distance.toFixed(1);
    const unproven = this.t(
      'The route is not drawn: nothing could prove it fits this 3D model. A wrong route is worse than none.',
    );
    this.why = G ? '' : unproven;
    if (!G) return;
    const fit = guard(this.view, G, data);
    const beyond = fit.ok ? outside(this.view, G, this.wires) : 0;
    const { doorPosition } = data.frame ?? {};
    if (fit.code === 'off') {
      const apart = this.t(
        'The route is not drawn: the 3D model and the route data are %n mm apart. A wrong route is worse than none.',
        { n: mm(fit.maxMm) },
      );
      this.why = `${apart} ${this.t('Ask Varo 3D for the details again after the last 3D run.')}`;
    } else if (!fit.ok || !Number.isFinite(beyond)) this.why = unproven;
    else if (!within(beyond, CFG.maxMarginMm))
      this.why = this.t('The route is not drawn: its points leave the 3D model by %n mm.', { n: mm(beyond) });
    else if (doorPosition && doorPosition !== 'CLOSED')
      this.why = this.t('The route is not drawn: Varo 3D does not say the door is closed in these points.');
    if (this.why) this.scene.remove();
  }

  /** The app hears of every row shown: closing the page leads back to its wire. */
  private makeCurrent(row: RouteRow | null): void {
    this.row = row;
    if (row) void this.o.bridge.call('route_k', { k: row.k });
    const wire = row ? this.wires[this.byK.get(row.k) ?? -1] : undefined;
    this.show(wire && wire.points?.length > 1 ? wire : null);
  }

  private show(wire: RouteWire | null): void {
    this.w = wire;
    this.scene.draw(wire);
    // Before the camera moves: it looks past the card as high as it is now.
    this.paintCard();
    this.view.paint();
    this.frameRoute(!this.framed);
    this.view.render();
  }

  private step(by: 1 | -1): void {
    if (!this.row) return;
    const { length } = this.rows;
    this.makeCurrent(this.rows[(this.posOf.get(this.row.k)! + by + length) % length]);
  }

  /** The points of the route that is drawn; none while there is none. */
  private get line(): readonly Vec3[] {
    const points = this.w?.points ?? [];
    return this.scene.G && points.length > 1 ? points : [];
  }

  /** Points of the route in the world. */
  private placed(points: readonly Vec3[]) {
    const { Vector3 } = this.view.L;
    return points.map((point) => new Vector3(...point).applyMatrix4(this.scene.G!.matrixWorld));
  }

  /** Flies to the whole route; unless forced only when a part of it is out of sight. */
  private frameRoute(force: boolean): void {
    const { cam, ctl, L } = this.view;
    const points = this.placed(this.line);
    if (points.length === 0) return;
    const { stage, aside } = this.o;
    const room = {
      free: Math.max(0.4, 1 - (this.card.offsetHeight + 4) / stage.clientHeight),
      aside: (aside?.() ?? 0) / stage.clientWidth,
    };
    if (!force && points.every((point) => inSight(point.clone().project(cam).toArray(), room))) return;
    const { min, max } = new L.Box3().setFromPoints(points);
    const { position, target, up } = eyeOn(
      { min: min.toArray(), max: max.toArray() },
      {
        from: this.framed
          ? { towards: cam.position.clone().sub(ctl.target).toArray(), up: cam.up.toArray() }
          : null,
        tan: Math.tan((cam.fov * Math.PI) / 360),
        aspect: cam.aspect,
        ...room,
      },
    );
    this.framed = true;
    cam.up.set(...up);
    this.view.flyCam(new L.Vector3(...position), new L.Vector3(...target), true);
  }

  fx(): void {
    if (!this.watch()) this.scene.paint();
  }

  frame(): void {
    if (this.watch()) return;
    const { line } = this;
    const ends = this.placed(line.length > 0 ? [line[0], line.at(-1)!] : []);
    const [from, to] = this.labels;
    to.follow(ends[1] ?? null, this.view, from.follow(ends[0] ?? null, this.view, null));
    if (this.scene.quietDucts()) this.view.render();
  }

  /** True while another model stands in the view than the one placed on; the route soon follows it, or goes. */
  private watch(): boolean {
    if (this.dead || this.view.model === this.scene.model) return false;
    this.again ??= setTimeout(() => this.follow(), SETTLE);
    return true;
  }

  private follow(): void {
    this.again = undefined;
    const { S, cfg } = this.o;
    if (this.dead) return;
    if (this.view.dead || (S.cur && S.cur.exportId !== Number(cfg.exportId))) {
      this.giveWay();
      return;
    }
    if (!this.view.model) return;
    this.place();
    if (this.scene.G) this.show(this.w);
    else {
      this.view.paint();
      this.paintCard();
    }
  }

  private giveWay(): void {
    this.o.toast(this.t('Another panel was chosen, so the route was taken off the 3D.'), 'warn');
    this.stop();
  }

  private paintCard(): void {
    const { t, row, rows, w, data, why, folded, scene } = this;
    const state = {
      t,
      row,
      rows: rows.length,
      w,
      read: data !== null,
      why,
      placed: scene.G !== null,
      folded,
    };
    render(cardView(state), this.card);
  }

  tap(x: number, y: number): boolean {
    if (!this.alive() || !this.scene.G) return false;
    const tag = this.view.pick(x, y)?.dt.toUpperCase();
    const duct = tag && this.data?.ductsSummary?.find(({ name }) => name.toUpperCase() === tag);
    if (!duct) return false;
    this.ductList(duct.name);
    return true;
  }

  /** Opens the list of a duct's wires. */
  private ductList(name: string): void {
    const duct = this.data?.ductsSummary?.find((one) => one.name === name);
    if (!duct) return;
    const wires = (duct.wires ?? []).flatMap((key) => {
      const index = this.byKey.get(key);
      return index === undefined ? [] : [{ index, wire: this.wires[index] }];
    });
    this.list = { duct, wires, query: '' };
    this.paintList();
  }

  private paintList(): void {
    const { list, listPlace, t } = this;
    listPlace.hidden = !list;
    const search = (query: string) => {
      if (this.list) this.list.query = query;
      this.paintList();
    };
    render(list ? listView(t, list, search) : nothing, listPlace);
  }

  back(): boolean {
    return this.listClose();
  }

  /** Closes the list of a duct; false when none was open. */
  private listClose(): boolean {
    if (!this.list) return false;
    this.list = null;
    this.paintList();
    return true;
  }

  private showFromList(index: number): void {
    this.listClose();
    const wire = this.wires[index];
    const row = wire.k ? this.posOf.get(wire.k) : undefined;
    if (row !== undefined) this.makeCurrent(this.rows[row]);
    else {
      this.row = null;
      this.show(wire);
    }
  }

  private clicks(event: MouseEvent): void {
    const button = (event.target as Element).closest<HTMLElement>(
      '[data-wr], [data-wr-duct], [data-wr-show]',
    );
    if (!button) return;
    event.stopPropagation();
    const { wr, wrDuct, wrShow } = button.dataset;
    if (button.ariaDisabled === 'true') this.o.toast(button.title, 'warn');
    else if (wrDuct !== undefined) this.ductList(wrDuct);
    else if (wrShow !== undefined) this.showFromList(Number(wrShow));
    else this.commands[wr!]?.();
  }

  private readonly commands: Record<string, () => void> = {
    prev: () => this.step(-1),
    next: () => this.step(1),
    fit: () => this.frameRoute(true),
    min: () => {
      this.folded = !this.folded;
      this.paintCard();
    },
    lx: () => this.listClose(),
    x: () => this.o.leave(),
  };

  stop(): void {
    if (this.dead) return;
    this.dead = true;
    clearTimeout(this.again);
    unlisten(this.view, this);
    this.card.remove();
    this.listPlace.remove();
    for (const label of this.labels) label.remove();
    this.o.stage.classList.remove('wr3-on');
    this.view.seeAll = false;
    try {
      this.scene.dispose();
    } catch {
      // A view whose graphics were lost has nothing left to repaint.
    }
  }
}
