// The measuring tool on a view.
import type { Object3D, Vector3 } from 'three';
import type { Projection, SurfacePoint } from '../../scene/contract.ts';
import type { Vec3 } from '../../scene/vectors.ts';
import { analyze } from './analysis.ts';
import { draw, type PictureOptions } from './canvas.ts';
import type { AttachOptions, MeasureState, MeasureTool } from './contract.ts';
import { layout, lengthsOf, type OverlayModel } from './layout.ts';
import { legendLines, textsIn } from './legend.ts';
import { MeasureMenu, type MenuKey } from './menu.ts';
import { StageOverlay } from './overlay.ts';
import { piecesOf } from './pieces.ts';
import type { Measure, MeasureAnalysis, NominalSize } from './record.ts';
import { pointAt } from './snap.ts';
import { svgOf } from './svg.ts';
import { screenTextW } from './text-width.ts';

/** Puts a measuring tool on a view. It shows nothing until something is switched on. */
export const attach = (options: AttachOptions): MeasureTool => new Tool(options);

class Tool implements MeasureTool {
  private auto = false;
  private manual = false;
  private measures: Measure[] = [];
  private pending: Vec3 | null = null;
  /** The analysis, and the model and the model's place that it is about. */
  private res: MeasureAnalysis | null = null;
  private model: Object3D | null = null;
  private pos = '';
  private dead = false;
  private open: MeasureMenu | null = null;

  private readonly lang: 'ar' | 'en';
  private readonly t: (english: string) => string;
  private readonly overlay: StageOverlay;
  private readonly spot: Vector3;
  private readonly ray;

  constructor(private readonly o: AttachOptions) {
    this.lang = o.lang === 'ar' ? 'ar' : 'en';
    this.t = textsIn(this.lang);
    this.spot = new o.T.Vector3();
    this.ray = new o.T.Raycaster();
    this.overlay = new StageOverlay(o.stage, this.lang);
    this.paintChip();
  }

  setAuto(on: boolean): void {
    this.auto = on;
    this.changed();
  }

  setManual(on: boolean): void {
    this.manual = on;
    if (!on) this.pending = null;
    this.changed();
  }

  undo(): void {
    if (this.pending) this.pending = null;
    else this.measures.pop();
    this.changed();
  }

  clear(): void {
    this.measures = [];
    this.pending = null;
    this.changed();
  }

  private changed(): void {
    if (this.dead) return;
    this.paintChip();
    this.paintHint();
    this.frame();
    this.open?.paint();
    try {
      this.o.onChange?.(this.state());
    } catch {
      // The page's own affair.
    }
    this.o.V.render();
  }

  active(): boolean {
    return !this.dead && (this.auto || this.manual || this.measures.length > 0);
  }

  state(): MeasureState {
    const { auto, manual, measures, pending, res } = this;
    const list = measures.map(({ a, b }) => ({ a, b }));
    return { auto, manual, measures: measures.length, list, pending: pending !== null, res };
  }

  /** Analyses the view's model when it is new or has moved. Measures belong to one model. */
  private ensure(): void {
    const { T, V } = this.o;
    const { model } = V;
    if (!model) {
      this.res = null;
      this.model = null;
      return;
    }
    model.updateMatrixWorld();
    const pos = model.position.toArray().join();
    if (model !== this.model && (this.measures.length > 0 || this.pending)) {
      this.measures = [];
      this.pending = null;
      this.paintHint();
    }
    if (model === this.model && pos === this.pos && this.res) return;
    this.model = model;
    this.pos = pos;
    try {
      this.res = analyze(piecesOf(T, V));
    } catch {
      this.res = null;
    }
  }

  private nominal(): NominalSize | null {
    try {
      return this.o.nominal?.() ?? null;
    } catch {
      return null;
    }
  }

  private drawn(auto = this.auto): OverlayModel {
    const { res, measures, pending, lang } = this;
    return {
      res,
      auto,
      measures,
      pending,
      lang,
      cam: this.o.V.cam.position.toArray(),
      nominal: this.nominal(),
    };
  }

  frame(): void {
    if (this.dead) return;
    if (this.active()) this.ensure();
    if (!this.active() || !this.model) {
      this.overlay.hide();
      return;
    }
    const size = this.size();
    const prims = layout(this.drawn(), this.proj(1), ...size, 1, screenTextW);
    this.overlay.show(svgOf(prims), this.lines(), size, this.o.dark?.() === true);
  }

  private lines(): string[] {
    return legendLines(
      this.auto ? this.res : null,
      this.measures,
      this.lang,
      this.auto ? this.nominal() : null,
    );
  }

  legend(): string[] {
    this.ensure();
    return this.lines();
  }

  analysis(): MeasureAnalysis | null {
    this.ensure();
    return this.res;
  }

  /** The canvas's size on the page. */
  private size(): [number, number] {
    const { stage, V } = this.o;
    const canvas = V.renderer.domElement;
    return [canvas.clientWidth || stage.clientWidth || 1, canvas.clientHeight || stage.clientHeight || 1];
  }

  proj(k: number): (point: Vec3 | Vector3) => SurfacePoint {
    const [width, height] = this.size();
    return (point) => {
      const [x, y, z] = 'isVector3' in point ? point.toArray() : point;
      const at = this.spot.set(x, y, z).project(this.o.V.cam);
      return {
        x: ((at.x + 1) / 2) * width * k,
        y: ((1 - at.y) / 2) * height * k,
        behind: at.z > 1 || at.z < -1,
      };
    };
  }

  draw(
    g: CanvasRenderingContext2D,
    proj: Projection,
    k: number,
    W: number,
    H: number,
    { dims = false, ...picture }: PictureOptions & { dims?: boolean } = {},
  ): void {
    if (this.dead || !this.o.V.model || !(dims || this.active())) return;
    this.ensure();
    const { Vector3 } = this.o.T;
    draw(g, (point) => proj(new Vector3(...point)), k, W, H, this.drawn(dims || this.auto), picture);
  }

  consumesTap(event: { clientX: number; clientY: number; pointerType?: string }): boolean {
    if (this.dead || !this.manual || !event) return false;
    this.ensure();
    const { T, V } = this.o;
    const point = V.model && pointAt(T, V, this.ray, this.proj(1), event);
    if (!point) return true;
    // No second point in the place of the first: it would stay as a measure of 0 mm.
    if (this.pending && lengthsOf({ a: this.pending, b: point }).length === 0) return true;
    if (this.pending) {
      this.measures.push({ a: this.pending, b: point });
      this.pending = null;
    } else this.pending = point;
    this.changed();
    return true;
  }

  private paintHint(): void {
    const first = this.o.phone
      ? 'Tap two points on the panel — it snaps to corners and edge midpoints.'
      : 'Click two points on the panel — it snaps to corners and edge midpoints.';
    this.overlay.tell(this.manual ? this.t(this.pending ? 'Now the second point.' : first) : '');
  }

  private paintChip(): void {
    const { chip } = this.o;
    if (!chip) return;
    chip.dataset.vl3m = this.active() ? 'on' : 'off';
    chip.ariaPressed = String(this.active());
  }

  menu(anchor = this.o.chip): void {
    if (this.open) {
      this.open.close();
      return;
    }
    if (this.dead) return;
    const { phone = false, dark } = this.o;
    this.open = new MeasureMenu(
      {
        t: this.t,
        lang: this.lang,
        phone,
        dark: dark?.() === true,
        state: () => this.state(),
        choose: (key) => this.choose(key),
        closed: () => {
          this.open = null;
        },
      },
      anchor,
    );
  }

  private choose(key: MenuKey): void {
    switch (key) {
      case 'auto':
        this.setAuto(!this.auto);
        break;
      case 'manual':
        this.setManual(!this.manual);
        // The next tap is for the model.
        if (this.manual) this.closeMenu();
        break;
      default:
        this[key]();
    }
  }

  closeMenu(): void {
    this.open?.close();
  }

  dispose(): void {
    this.closeMenu();
    this.dead = true;
    this.overlay.remove();
    this.o.chip?.removeAttribute('data-vl3m');
    this.o.chip?.removeAttribute('aria-pressed');
  }
}
