// The route's meshes in the 3D scene.
import type { BufferGeometry, Group, Material, Mesh, Object3D } from 'three';
import type { PanelView, SceneLibrary } from '../../scene/contract.ts';
import { isShell } from '../../scene/parts.ts';
import type { ModelPart } from '../../scene/record.ts';
import type { RouteDocument, RouteWire } from '../../scene/route-record.ts';
import type { Vec3 } from '../../scene/vectors.ts';
import type { Layout3dState } from '../state.ts';
import { dtIndex } from './fit.ts';
import { CFG } from './settings.ts';
import { ball, tube } from './tube.ts';
import { isDoor } from './wire.ts';

/** Drawing orders; the model's parts have 0. */
const SHELL = 2;
const DUCT = 3;
const SOLID = 5;
const GHOST = 6;

type Switches = Pick<Layout3dState, 'opacity' | 'doors'>;

/** The route in the view's scene, and what it does to the look of the model around it. */
export class RouteScene {
  /** Holds the route, in the document's millimetres; null while it has no place on a model. */
  G: Group | null = null;
  /** The model that it was placed on. */
  model: Object3D | null = null;
  /** The wire drawn runs to a door. */
  door = false;

  private meshes: Mesh[] = [];
  private mats: Record<string, Material> = {};
  /** Faded copies of enclosure materials by how much they are faded. */
  private fade = new Map<string, Material>();
  /** Ids of the parts that are ducts of the wire. */
  private ducts = new Set<string>();

  constructor(
    private readonly V: PanelView,
    private readonly S: Switches,
  ) {}

  /** Hangs an empty group under the model's root node, which carries the document's axes onto the model. */
  place({ frame }: RouteDocument): Group | null {
    this.remove();
    const { L, model } = this.V;
    this.model = model;
    const root = model?.children[0];
    if (!root) return null;
    this.G = new L.Group();
    this.G.scale.setScalar(0.001);
    const { offsetMm } = frame?.glbFrame ?? {};
    if (offsetMm?.length === 3) this.G.position.set(...offsetMm).multiplyScalar(0.001);
    root.add(this.G);
    this.G.updateWorldMatrix(true, false);
    return this.G;
  }

  /** Takes the route off the model. */
  remove(): void {
    this.erase();
    this.G?.removeFromParent();
    this.G = null;
    for (const material of this.fade.values()) material.dispose();
    this.fade.clear();
  }

  private erase(): void {
    for (const { geometry } of this.meshes) geometry.dispose();
    this.G?.clear();
    this.meshes = [];
  }

  /** Draws a wire in place of the one before; null draws none. */
  draw(wire: RouteWire | null): void {
    this.erase();
    this.door = isDoor(wire);
    const tagged = dtIndex(this.V);
    const parts = (wire?.ducts ?? []).flatMap((name) => tagged.get(name.toUpperCase()) ?? []);
    this.ducts = new Set(parts.map((part) => part.id));
    const points: readonly Vec3[] = wire?.points ?? [];
    if (!this.G || points.length < 2) return;
    const { L } = this.V;
    const across = this.V.box(null, true).getSize(new L.Vector3()).length() * 1000;
    const r = Math.max(2.2, Math.min(7, across / 320));
    this.add(tube(points, r), 'orange');
    this.add(ball([], points[0], 2.4 * r), 'from');
    this.add(ball([], points.at(-1)!, 2.4 * r), 'to');
    this.G.updateMatrixWorld(true);
  }

  /** A piece of the route, solid where nothing hides it and faint where something does. */
  private add(tris: readonly Vec3[], colour: 'orange' | 'from' | 'to'): void {
    const { L } = this.V;
    const shape = new L.BufferGeometry();
    shape.setAttribute('position', new L.Float32BufferAttribute(tris.flat(), 3));
    shape.computeVertexNormals();
    const pieces = [mesh(L, shape, this.solid(colour), SOLID), mesh(L, shape, this.ghost(colour), GHOST)];
    this.meshes.push(...pieces);
    this.G!.add(...pieces);
  }

  private solid(colour: 'orange' | 'from' | 'to'): Material {
    const { MeshStandardMaterial, DoubleSide } = this.V.L;
    return (this.mats[colour] ??= new MeshStandardMaterial({
      color: CFG[colour],
      emissive: CFG[colour],
      emissiveIntensity: 0.55,
      roughness: 0.55,
      metalness: 0,
      side: DoubleSide,
    }));
  }

  private ghost(colour: 'orange' | 'from' | 'to'): Material {
    const { MeshBasicMaterial, DoubleSide } = this.V.L;
    return (this.mats[`${colour} ghost`] ??= new MeshBasicMaterial({
      color: CFG[colour],
      transparent: true,
      opacity: CFG.ghostA,
      depthTest: false,
      depthWrite: false,
      side: DoubleSide,
    }));
  }

  private duct(): Material {
    const { MeshStandardMaterial, DoubleSide } = this.V.L;
    return (this.mats.duct ??= new MeshStandardMaterial({
      color: CFG.duct,
      roughness: 0.7,
      metalness: 0,
      transparent: true,
      opacity: CFG.ductA,
      depthWrite: false,
      side: DoubleSide,
    }));
  }

  /** Lights the ducts of the route and fades what stands before it, after the view has painted the model. */
  paint(): void {
    const { V, S } = this;
    if (!this.G || V.model !== this.model) return;
    const opacity = this.door ? CFG.doorA : Math.min(CFG.seeA, S.opacity / 100);
    for (const one of V.meshes) {
      const part = V.objs.get(one.userData.l3dOwner);
      if (!part || part.id === V.sel || V.selSet?.[part.id]) continue;
      const lit = this.ducts.has(part.id);
      showEdges(one, V.edgesOn && !lit);
      if (lit) {
        one.material = this.duct();
        one.renderOrder = DUCT;
      } else if (isShell(part)) {
        one.material = this.faded(one.userData.m0, opacity);
        one.renderOrder = SHELL;
        if (this.showsDoor(part)) one.visible = true;
      }
    }
  }

  /** A door wire needs its door, also while the doors are switched off. */
  private showsDoor = (part: ModelPart) => this.door && part.group === 'door' && !this.S.doors;

  private faded(own: Material, opacity: number): Material {
    const key = `${own.uuid} ${opacity}`;
    let copy = this.fade.get(key);
    if (!copy) {
      copy = own.clone();
      copy.transparent = true;
      copy.depthWrite = false;
      copy.opacity = opacity * (own.opacity || 1);
      this.fade.set(key, copy);
    }
    return copy;
  }

  /** Edge lines that were made after the last paint show on the ducts too: takes them off, and tells whether it did. */
  quietDucts(): boolean {
    let changed = false;
    for (const id of this.ducts)
      for (const one of this.V.objs.get(id)?.meshes ?? [])
        if (one.userData.l3dEdges?.visible && one.renderOrder === DUCT) {
          showEdges(one, false);
          changed = true;
        }
    return changed;
  }

  /** Leaves the model as the view paints it, and frees everything. */
  dispose(): void {
    const { V } = this;
    this.remove();
    if (!V.dead) {
      for (const one of V.meshes) showEdges(one, V.edgesOn);
      V.paint();
    }
    for (const material of Object.values(this.mats)) material.dispose();
    this.mats = {};
  }
}

/** Touches go through it, and it is drawn wherever the camera looks. */
function mesh(L: SceneLibrary, shape: BufferGeometry, material: Material, order: number): Mesh {
  const piece = new L.Mesh(shape, material);
  piece.raycast = () => {};
  piece.frustumCulled = false;
  piece.renderOrder = order;
  return piece;
}

function showEdges({ userData }: Mesh, visible: boolean): void {
  if (userData.l3dEdges) userData.l3dEdges.visible = visible;
}
