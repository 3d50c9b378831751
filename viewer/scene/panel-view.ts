// The 3D page's view of a panel: painting, picking, framing and pictures.
import type { Material, Mesh, Object3D } from 'three';
import type {
  Framed,
  FrameFit,
  PaintRule,
  PanelView,
  Projection,
  SceneLibrary,
  StageFrame,
  SurfacePoint,
  ViewHooks,
} from './contract.ts';
import { markDoorDevices } from './doors.ts';
import {
  coveredStrip,
  DIRS,
  directionOf,
  frameBox,
  framePoints,
  NO_STRIPS,
  outline,
  widest,
} from './framing.ts';
import { ModelStage } from './model-stage.ts';
import { isShell } from './parts.ts';
import { cropPicture, viewPicture } from './pictures.ts';
import type { ModelPart } from './record.ts';
import { corners, type Extent, extentOf, type Vec3 } from './vectors.ts';

/** Draws see-through parts after the solid ones behind them. */
const SHELL_ORDER = 2;

/** One panel's model on the 3D page's stage. */
class PanelStage extends ModelStage implements PanelView {
  sel: string | null = null;
  selSet: Record<string, 1> | null = null;
  /**
   * Number of parts with at least one mesh, by display group, plus `doorDevs` for the devices on
   * doors.
   */
  counts: Record<string, number> = {};
  dir = 'iso';
  seeAll = false;

  private readonly highlight: Material;
  /** See-through copies of the model's materials. */
  private readonly copies = new Map<Material, Material>();

  constructor(
    L: SceneLibrary,
    stage: HTMLElement,
    canvas: HTMLCanvasElement,
    hooks: ViewHooks,
    private readonly rule: PaintRule,
  ) {
    super(L, stage, canvas, hooks, rule.still);
    this.highlight = this.highlightMaterial(0x2f80ed, 0x0d2f5c);
    this.setBg('light');
  }

  protected override prepareModel(): void {
    let onDoors = 0;
    try {
      onDoors = this.doorDevsOf();
    } catch {
      // Without them the door switch leaves the devices where they are.
    }
    // The record starts anew for each model, and a part without meshes is left out. Two rails with
    // meshes and one without give `rails: 2`. A group with no such part has no key at all, so
    // readers get undefined rather than 0.
    this.counts = {};
    for (const { group, meshes } of this.list)
      if (meshes.length) this.counts[group] = (this.counts[group] ?? 0) + 1;
    this.counts.doorDevs = onDoors;
  }

  /** Marks the parts mounted on doors, and answers how many there are. */
  private doorDevsOf(): number {
    // Each box is worked out once per part, however often the callback is asked for it. It spans
    // every mesh below the part's node, including those that belong to parts nested in it, which
    // `part.meshes` may lack.
    const boxes = new Map<ModelPart, Extent>();
    return markDoorDevices(this.list, (part) => {
      let box = boxes.get(part);
      if (!box) boxes.set(part, (box = extentOf(this.boxes!.around(meshesBelow(part.node)))));
      return box;
    });
  }

  protected override frameFirst(): void {
    this.view('iso', null, false);
  }

  /**
   * Undefined for a mesh without an owner: `readParts` marks it with '', and no part is ever
   * stored under that id.
   */
  private ownerOf = (mesh: Mesh): ModelPart | undefined => this.objs.get(mesh.userData.l3dOwner);

  isVisible(part: ModelPart | null | undefined): boolean {
    return part ? this.rule.shown(part) : false;
  }

  /**
   * Sets visibility, drawing order and material of each mesh from the rule and the selection, then
   * draws. It starts from the loaded material in `m0` each time, so repeated calls don't pile up
   * changes.
   */
  paint(): void {
    const opacity = this.rule.opacity();
    const seeThrough = opacity < 100;
    // Asked once for each part, not for each of its meshes.
    const shown = new Map(this.list.map((part) => [part, this.isVisible(part)]));
    // Copies made earlier take the new opacity here, because the loop below uses an existing copy
    // as it is and calls `fade` only for a material that has none yet.
    for (const copied of this.copies.keys()) this.fade(copied, opacity);
    for (const mesh of this.meshes) {
      const part = this.ownerOf(mesh);
      const own = mesh.userData.m0 as Material;
      const faded = part !== undefined && seeThrough && isShell(part);
      // A mesh that belongs to no part can't be switched off by the rule, so it stays visible.
      mesh.visible = !part || shown.get(part)!;
      mesh.renderOrder = faded ? SHELL_ORDER : 0;
      // Selection wins over fading: a selected door is drawn in the solid highlight even while the
      // other shells are see-through.
      if (part && (part.id === this.sel || this.selSet?.[part.id])) mesh.material = this.highlight;
      else mesh.material = faded ? (this.copies.get(own) ?? this.fade(own, opacity)) : own;
    }
    this.render();
  }

  /**
   * Returns the one see-through copy of a material, made on first need and shared by all meshes
   * that use the original. The original stays untouched, so full opacity simply brings it back.
   */
  private fade(own: Material, opacity: number): Material {
    let copy = this.copies.get(own);
    if (!copy) {
      copy = own.clone();
      copy.transparent = true;
      // Without depth writing a see-through face doesn't block what is drawn after it, such as
      // another shell behind it.
      copy.depthWrite = false;
      this.copies.set(own, copy);
    }
    // The percentage scales the material's own opacity and never falls below 5 %. At 40, a
    // material of opacity 0.5 gets 0.4 * 0.5 = 0.2; at 0, a solid one still gets 0.05. An own
    // opacity of 0 counts as 1.
    copy.opacity = Math.min(Math.max(opacity / 100, 0.05), 1) * (own.opacity || 1);
    return copy;
  }

  select(id: string | null): ModelPart | null {
    // Null, '' and unknown ids all find no part, which clears the selection.
    const part = this.objs.get(id ?? '') ?? null;
    this.sel = part?.id ?? null;
    this.selSet = null;
    this.paint();
    return part;
  }

  selectSet(ids: readonly string[]): number {
    // Unknown ids are dropped and duplicates count once, so the answer is the number of parts
    // really selected. With none left, `selSet` becomes null and nothing is highlighted.
    const known = new Set(ids.map(String).filter((id) => this.objs.has(id)));
    this.sel = null;
    // Without a prototype: a part may be called "constructor".
    this.selSet = known.size
      ? Object.assign(Object.create(null), ...[...known].map((id) => ({ [id]: 1 })))
      : null;
    this.paint();
    return known.size;
  }

  pick(x: number, y: number): ModelPart | null {
    const { left, top, width, height } = this.renderer.domElement.getBoundingClientRect();
    if (!width || !height) return null;
    const ray = new this.L.Raycaster();
    // Page coordinates become the camera's range of -1 to 1, with y pointing up. On a canvas 400
    // wide that starts at 100, x = 200 gives 0.25 * 2 - 1 = -0.5.
    const at = new this.L.Vector2(((x - left) / width) * 2 - 1, 1 - ((y - top) / height) * 2);
    ray.setFromCamera(at, this.cam);
    const hits = ray.intersectObjects(this.boxes?.along(ray.ray) ?? [], false);
    const parts = hits.map((hit) => this.ownerOf(hit.object as Mesh));
    const through = this.seeAll || this.rule.opacity() < 100;
    // Hits come nearest first. While shells can be looked through, the first part that is no shell
    // wins, so a device behind a closed door is found. If the ray met nothing but shells, the
    // nearest hit decides.
    return parts.find((part) => part && !(through && isShell(part))) ?? parts[0] ?? null;
  }

  screen(part: ModelPart, width: number, height: number): SurfacePoint {
    // The centre is kept on the part after the first call. Whatever moves a part later must set
    // `c` back to null, or the old place is projected.
    part.c ??= this.box(part).getCenter(new this.L.Vector3());
    return this.projection(width, height)(part.c);
  }

  private projection =
    (width: number, height: number): Projection =>
    (point) => {
      // `project` changes the vector it is called on, hence the clone: `screen` passes the cached
      // centre. In a picture 800 wide, a projected x of 0.5 lands at 600.
      const { x, y, z } = point.clone().project(this.cam);
      return { x: ((x + 1) / 2) * width, y: ((1 - y) / 2) * height, behind: z < -1 || z > 1 };
    };

  view(name?: string | null, part?: Framed | null, animate = true, cover = 0): void {
    const box = this.box(part);
    if (box.isEmpty()) {
      this.render();
      return;
    }
    if (name) this.dir = name;
    const { clientHeight: height } = this.stage;
    const strip = part ? coveredStrip(cover, height) : 0;
    // A part is looked at from where the camera already is, if that gives a direction; otherwise,
    // and for the whole model, the last named direction in `dir` counts.
    const eye = frameBox(extentOf(box), {
      direction: (part && this.towardsCamera()) || directionOf(this.dir),
      lens: this.lens,
      part: Boolean(part),
      height,
      cover: strip,
      radius: this.radius,
      minDistance: this.ctl.minDistance,
    });
    this.cam.up.set(0, 1, 0);
    this.flyTo(eye, animate, strip / 2);
  }

  fit(animate?: boolean): void {
    this.view(null, null, animate);
  }

  focus(part: ModelPart, cover?: number): void {
    if (part.meshes.length) this.view(null, part, true, cover);
  }

  fitFrame(options: FrameFit = {}): boolean {
    const { fw, fh, H, shift = 0, dir, margin = 0.06, beside, animate = true } = options;
    const points = this.cornersShown();
    if (!points.length) {
      this.render();
      return false;
    }
    // `hasOwn` keeps inherited names such as "constructor" from passing as directions. An unknown
    // name leaves `dir` alone, and the present direction or 'iso' is used.
    const known = dir !== undefined && Object.hasOwn(DIRS, dir);
    if (known) this.dir = dir;
    const height = Math.max(1, H ?? this.stage.clientHeight);
    const framing = {
      direction: known ? directionOf(dir) : (this.towardsCamera() ?? directionOf('iso')),
      tan: this.lens.tan,
      frameWidth: fw ?? height,
      frameHeight: fh ?? height,
      stageHeight: height,
      margin,
      minDistance: this.ctl.minDistance,
    };
    this.cam.up.set(0, 1, 0);
    let eye = framePoints(points, framing);
    // Again from the new place: from there, what was drawn at one side of the model may be drawn at the other.
    for (let strips = NO_STRIPS, round = 0; beside && round < 2; round++) {
      // The outline depends on the eye, and the eye on the strips, so each round measures from the
      // latest eye. Two rounds are the limit; without `beside` the first eye stands.
      const model = outline(points, eye, this.lens, height);
      strips = widest(strips, beside(this.cameraAt(eye), model));
      eye = framePoints(points, { ...framing, beside: strips });
    }
    this.flyTo(eye, animate, shift);
    return true;
  }

  /** The corners of the visible meshes' boxes in the world; of all meshes when none is visible. */
  private cornersShown(): Vec3[] {
    // Each mesh gives the eight corners of its own box, carried into the world by its matrix.
    // Geometries must have their `boundingBox` computed by now.
    const shown = this.meshes.filter((mesh) => mesh.visible);
    return (shown.length ? shown : this.meshes).flatMap(({ geometry, matrixWorld }) => {
      const box = geometry.boundingBox!;
      if (box.isEmpty()) return [];
      return corners(extentOf(box)).map((corner) =>
        new this.L.Vector3(...corner).applyMatrix4(matrixWorld).toArray(),
      );
    });
  }

  shot(
    callback: (png: Blob | null) => void,
    draw?: (surface: CanvasRenderingContext2D, k: number) => void,
  ): void {
    try {
      this.ctl.update();
      const canvas = this.renderer.domElement;
      // Canvas pixels per layout pixel: a canvas of 1600 on a stage 800 wide gives 2. The
      // fallbacks avoid a division by zero on a stage without width.
      const k = canvas.width / Math.max(1, this.stage.clientWidth || canvas.clientWidth);
      const paint = draw && ((surface: CanvasRenderingContext2D) => draw(surface, k));
      viewPicture(this, paint, (text) => this.hooks.log?.(text)).toBlob(callback, 'image/png');
    } catch {
      callback(null);
    }
  }

  renderCrop(
    pictureWidth: number,
    pictureHeight: number,
    frame: StageFrame,
    width: number,
    height: number,
    background = '#eef1f5',
    draw?: (surface: CanvasRenderingContext2D, project: Projection) => void,
  ): HTMLCanvasElement {
    this.landFlight();
    this.ctl.update();
    const picture = { width: pictureWidth, height: pictureHeight, background };
    const paint =
      draw &&
      ((surface: CanvasRenderingContext2D) => draw(surface, this.projection(pictureWidth, pictureHeight)));
    try {
      return cropPicture(this, picture, { width, height, shift: this.shift }, frame, paint);
    } finally {
      // `cropPicture` restores size and aspect but leaves its view offset on the camera. The
      // offset must be replaced before the projection is updated, and the stage drawn again
      // because resizing empties the canvas.
      this.applyShift();
      this.cam.updateProjectionMatrix();
      this.renderer.render(this.scene, this.cam);
    }
  }

  protected override dropModel(): void {
    // This goes first because it puts the loaded materials back on the meshes; only then is no
    // mesh using the copies disposed below.
    super.dropModel();
    for (const copy of this.copies.values()) copy.dispose();
    this.copies.clear();
    this.sel = null;
    this.selSet = null;
    this.counts = {};
  }

  protected override disposeSteps(): (() => void)[] {
    // The highlight outlives single models, so it goes last, after the inherited steps have taken
    // the model down.
    return [...super.disposeSteps(), () => this.highlight.dispose()];
  }
}

/**
 * Includes the node itself when it is a mesh, and goes down through nested parts without stopping.
 */
function meshesBelow(node: Object3D, found: Mesh[] = []): Mesh[] {
  if ((node as Mesh).isMesh) found.push(node as Mesh);
  for (const child of node.children) meshesBelow(child, found);
  return found;
}

/** Makes the view of a panel on a canvas that fills the stage. Throws when the device has no graphics for it. */
export const makeView = (
  L: SceneLibrary,
  stage: HTMLElement,
  canvas: HTMLCanvasElement,
  hooks: ViewHooks,
  rule: PaintRule,
): PanelView => new PanelStage(L, stage, canvas, hooks, rule);
