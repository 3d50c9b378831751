// The panel's model with the current item orange, the installed ones green and the others faded.
import type { Box3, Material, MeshStandardMaterial, Object3D } from 'three';
import type { SceneLibrary, ViewHooks } from '../../scene/contract.ts';
import { ModelStage } from '../../scene/model-stage.ts';
import { idOf } from '../../scene/parts.ts';
import { extentOf } from '../../scene/vectors.ts';
import { type Emphasis, eyeOnSurface, isFaint, type Look, lookOf, type MeshPlace } from './rules.ts';

/** The ids of every part that a mesh lies in, the nearest first. Its own node counts. */
function partsAround(mesh: Object3D): string[] {
  const ids: string[] = [];
  for (let node: Object3D | null = mesh; node; node = node.parent) if (idOf(node)) ids.push(idOf(node));
  return ids;
}

export class ItemView extends ModelStage {
  private readonly orange = this.highlightMaterial(0xef6c00, 0x5a2400);
  /** By mesh: where it lies, and how it was painted last. */
  private places: MeshPlace[] = [];
  private looks: (Look | null | undefined)[] = [];
  /** Green and faded copies of the model's materials. */
  private readonly copies = new Map<Look, Map<Material, Material>>();

  constructor(
    L: SceneLibrary,
    stage: HTMLElement,
    canvas: HTMLCanvasElement,
    hooks: ViewHooks,
    private readonly emphasis: Emphasis,
  ) {
    super(L, stage, canvas, hooks, true, partsAround);
  }

  protected override prepareModel(): void {
    this.places = this.meshes.map((mesh) => {
      const ch = partsAround(mesh);
      return { ch, door: ch.some((id) => this.objs.get(id)!.kind === 'door') };
    });
  }

  /** Until there is an item, the whole panel from the front. */
  protected override frameFirst(): void {
    this.frame(this.boxOfParts(), 'inside', false);
  }

  /** Asks for a frame only when a mesh has changed. */
  paint(): void {
    const { meshes, places, looks } = this;
    for (let i = 0; i < meshes.length; i++) {
      const look = lookOf(places[i], this.emphasis);
      if (look === looks[i]) continue;
      looks[i] = look;
      this.render();
      const mesh = meshes[i];
      mesh.visible = look !== null;
      if (!look) continue;
      mesh.material = this.materialFor(look, mesh.userData.m0);
      mesh.renderOrder = look.order;
      mesh.userData.faint = isFaint(look);
    }
  }

  private materialFor(look: Look, own: Material): Material {
    if (look.colour === 'orange') return this.orange;
    if (look.colour === 'own' && look.a === 1) return own;
    if (!this.copies.has(look)) this.copies.set(look, new Map());
    const copies = this.copies.get(look)!;
    if (!copies.has(own)) copies.set(own, copyOf(own, look));
    return copies.get(own)!;
  }

  /** The world box of these parts' meshes, hidden ones too; without ids, of the whole model. */
  boxOfParts(ids?: Iterable<string>): Box3 {
    if (!ids) return this.box(null, true);
    return this.box({ meshes: [...ids].flatMap((id) => this.objs.get(id)?.meshes ?? []) });
  }

  /** Puts the camera straight on a surface. */
  frame(box: Box3, type: string, inside: boolean): void {
    if (box.isEmpty()) return;
    this.resize();
    this.flyTo(eyeOnSurface(extentOf(box), type, inside, this.lens), false, 0);
  }

  protected override dropModel(): void {
    super.dropModel();
    for (const copies of this.copies.values()) for (const copy of copies.values()) copy.dispose();
    this.copies.clear();
    this.places = [];
    this.looks = [];
  }

  protected override disposeSteps(): (() => void)[] {
    return [...super.disposeSteps(), () => this.orange.dispose(), () => this.renderer.domElement.remove()];
  }
}

function copyOf(own: Material, { colour, a }: Look): Material {
  const copy: Material & Partial<Pick<MeshStandardMaterial, 'color' | 'emissive' | 'map'>> = own.clone();
  copy.opacity = a * (own.opacity || 1);
  copy.transparent = copy.opacity < 0.999;
  copy.depthWrite = !copy.transparent;
  // The cut-off would be compared with the faded opacity, and take the whole mesh away.
  copy.alphaTest *= a;
  if (colour === 'green') {
    copy.color?.set(0x1f9d4c);
    copy.emissive?.set(0x0c3d1e);
    copy.map = null;
    copy.vertexColors = false;
  }
  return copy;
}

/** Makes the view on a canvas of its own that fills the stage. Throws when the device has no graphics for it. */
export function makeView3d(
  L: SceneLibrary,
  stage: HTMLElement,
  emphasis: Emphasis,
  hooks: ViewHooks,
): ItemView {
  const canvas = document.createElement('canvas');
  canvas.tabIndex = 0;
  canvas.setAttribute('aria-label', '3D');
  const view = new ItemView(L, stage, canvas, hooks, emphasis);
  stage.append(canvas);
  return view;
}
