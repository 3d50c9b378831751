// A camera stage with one loaded model.
import type { Box3, LineBasicMaterial, Material, Mesh, Object3D, Texture, Vector3 } from 'three';
import { latest } from '../kit/latest.ts';
import { CameraStage } from './camera-stage.ts';
import type { Framed, SceneLibrary, ViewHooks } from './contract.ts';
import { MergedModel, skipTraversal } from './merged-model.ts';
import { readModel } from './model-reader.ts';
import { nearestAbove, type OwnerRule, readParts } from './parts.ts';
import type { ModelPart } from './record.ts';
import { WorldBoxes } from './world-boxes.ts';

/** Edge lines are made for at most this long in one frame, ms. */
const SLICE = 12;
/** After so many slices, about a second, those that are ready show. */
const SLICES_UNSEEN = 60;

/** A stage with one model whose parts can be addressed. How they look is up to `paint`. */
export abstract class ModelStage extends CameraStage {
  objs = new Map<string, ModelPart>();
  list: ModelPart[] = [];
  meshes: Mesh[] = [];
  edgesOn = false;
  edgeGen = 0;

  private readonly loads = latest();
  private readonly edgeMaterial: LineBasicMaterial;
  private drawing: MergedModel | null = null;
  protected boxes: WorldBoxes | null = null;

  constructor(
    L: SceneLibrary,
    stage: HTMLElement,
    canvas: HTMLCanvasElement,
    hooks: ViewHooks,
    still: boolean,
    private readonly ownersOf: OwnerRule = nearestAbove,
  ) {
    super(L, stage, canvas, hooks, still);
    this.edgeMaterial = new L.LineBasicMaterial({ color: 0x1f262f, transparent: true, opacity: 0.32 });
  }

  /** Gives every mesh its visibility, material and place in the drawing order. */
  abstract paint(): void;

  /** What a new model needs before it is painted, and the first look at it. */
  protected abstract prepareModel(): void;
  protected abstract frameFirst(): void;

  /** The material of parts that stand out from all others. The caller disposes it. */
  protected highlightMaterial(color: number, emissive: number): Material {
    const { MeshStandardMaterial, DoubleSide } = this.L;
    return new MeshStandardMaterial({
      color,
      emissive,
      roughness: 0.5,
      metalness: 0.05,
      side: DoubleSide,
      flatShading: true,
    });
  }

  /** Replaces the model. `done` hears null, a stale mark when a newer load or the end of the view overtook it, or what failed. */
  load(bytes: ArrayBuffer, done: (problem: { stale: true } | Error | null) => void): void {
    const current = this.loads.begin();
    const failed = (problem: unknown) =>
      done(problem instanceof Error ? problem : new Error(String(problem)));
    const parsed = (model: Object3D | null) => {
      if (!model || this.dead || !current()) {
        if (model) release(model);
        return done({ stale: true });
      }
      try {
        this.show(model);
      } catch (problem) {
        return failed(problem);
      }
      done(null);
    };
    this.read(bytes, current).then(parsed, failed);
  }

  /** The model in the bytes; null when a newer load has begun before this one's turn came. */
  private async read(bytes: ArrayBuffer, current: () => boolean): Promise<Object3D | null> {
    await null;
    return current() ? readModel(this.L, bytes) : null;
  }

  private show(model: Object3D): void {
    this.dropFlight();
    this.dropModel();
    this.model = model;
    this.scene.add(model);
    Object.assign(this, readParts(model, this.ownersOf));
    this.boxes = new WorldBoxes(this.L, this.meshes);
    this.prepareModel();
    const box = this.box(null, true);
    this.limit(box.isEmpty() ? 1 : Math.max(0.05, box.getSize(new this.L.Vector3()).length() / 2));
    this.drawing = new MergedModel(this.L, this.meshes, this.radius, this.edgeMaterial);
    this.scene.add(this.drawing.group);
    skipTraversal(this.L, model);
    // Other modules repaint meshes after `paint`: what counts is how they are when a frame is drawn.
    this.scene.onBeforeRender = () => this.drawing?.sync();
    this.paint();
    this.frameFirst();
  }

  /** The world box of a part, or of the visible model; with `all` of everything. */
  box(part?: Framed | null, all?: boolean): Box3 {
    const shown = part?.meshes ?? (all ? this.meshes : this.meshes.filter((mesh) => mesh.visible));
    return this.boxes?.around(shown.length || part ? shown : this.meshes) ?? new this.L.Box3();
  }

  /** The size of a part's box, metres. */
  size(part: Framed): Vector3 {
    return this.box(part).getSize(new this.L.Vector3());
  }

  /**
   * Shows or hides edge lines. They are made on first need, in slices that let fingers through. A mesh that `paint` marks
   * as `faint` in its user data shows none.
   */
  setEdges(on: boolean): void {
    this.edgesOn = on;
    const { meshes } = this;
    const generation = ++this.edgeGen;
    if (!this.drawing) return;
    const steps = this.drawing.switchEdges(on);
    let unseen = 0;
    let changed = false;
    const slice = () => {
      if (this.dead || this.lost || this.edgeGen !== generation || this.meshes !== meshes) return;
      const end = performance.now() + SLICE;
      let done = false;
      while (!done && performance.now() < end) {
        const step = steps.next();
        changed ||= step.value === true;
        done = step.done === true;
      }
      // Not after every slice: a weak graphics card takes longer for a frame than all the lines take to make.
      if (changed && (done || ++unseen > SLICES_UNSEEN)) {
        this.render();
        unseen = 0;
        changed = false;
      }
      if (!done) requestAnimationFrame(slice);
    };
    slice();
  }

  protected dropModel(): void {
    if (this.model) {
      this.scene.remove(this.model);
      this.drawing?.dispose();
      for (const mesh of this.meshes) mesh.material = mesh.userData.m0;
      release(this.model);
    }
    this.model = null;
    this.drawing = null;
    this.boxes = null;
    this.objs = new Map();
    this.list = [];
    this.meshes = [];
    this.edgesOn = false;
  }

  /** Takes the model off the stage. */
  clear(): void {
    this.loads.drop();
    this.dropFlight();
    this.dropModel();
    this.applyShift(0);
    this.cam.updateProjectionMatrix();
    this.render();
  }

  protected override disposeSteps(): (() => void)[] {
    return [() => this.dropModel(), () => this.edgeMaterial.dispose(), ...super.disposeSteps()];
  }
}

/** Frees what a model holds of the graphics memory. */
function release(model: Object3D): void {
  model.traverse((node) => {
    const { geometry, material } = node as Partial<Mesh>;
    geometry?.dispose();
    for (const one of [material ?? []].flat()) freeMaterial(one);
  });
}

/** Frees a material with its textures. */
function freeMaterial(material: Material): void {
  for (const value of Object.values(material))
    if ((value as Texture | null)?.isTexture) (value as Texture).dispose();
  material.dispose();
}
