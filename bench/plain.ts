// The same model as the 3D library draws it by itself: one draw for each mesh, edge lines from its own tables.
import type { Mesh, Object3D, PerspectiveCamera, Scene, WebGLRenderer } from 'three';
import type { PanelView, SceneLibrary } from '../viewer/scene/contract.ts';

export interface PlainModel {
  root: Object3D;
  meshes: Mesh[];
}

export async function plainModel(L: SceneLibrary, bytes: Uint8Array<ArrayBuffer>): Promise<PlainModel> {
  const { scene: root } = await new L.GLTFLoader().parseAsync(bytes.buffer, '');
  const meshes: Mesh[] = [];
  root.traverse((node) => {
    if ((node as Mesh).isMesh) meshes.push(node as Mesh);
  });
  return { root, meshes };
}

/** Gives every mesh the library's edge lines, for 12 ms a frame. */
export async function addEdges(L: SceneLibrary, { meshes }: PlainModel): Promise<void> {
  const look = new L.LineBasicMaterial({ color: 0x1f262f, transparent: true, opacity: 0.32 });
  let end = performance.now() + 12;
  for (const mesh of meshes) {
    mesh.add(new L.LineSegments(new L.EdgesGeometry(mesh.geometry, 28), look));
    if (performance.now() < end) continue;
    await new Promise(requestAnimationFrame);
    end = performance.now() + 12;
  }
}

/** A viewer as the 3D library's own examples build one. */
export class PlainView {
  readonly renderer: WebGLRenderer;
  readonly scene: Scene;
  readonly cam: PerspectiveCamera;
  model!: PlainModel;

  constructor(
    readonly L: SceneLibrary,
    stage: HTMLElement,
  ) {
    const { clientWidth: width, clientHeight: height } = stage;
    const canvas = document.createElement('canvas');
    stage.replaceChildren(canvas);
    this.renderer = new L.WebGLRenderer({ canvas, antialias: true });
    this.renderer.setPixelRatio(Math.min(2, devicePixelRatio));
    this.renderer.setSize(width, height);
    this.cam = new L.PerspectiveCamera(35, width / height, 0.1, 500);
    this.scene = new L.Scene();
    this.scene.add(this.cam, new L.HemisphereLight(0xffffff, 0x9aa2ad, 1.15));
  }

  /** Shows the whole model. */
  async load(bytes: Uint8Array<ArrayBuffer>): Promise<void> {
    const { L, cam } = this;
    this.model = await plainModel(L, bytes);
    this.scene.add(this.model.root);
    const box = new L.Box3().setFromObject(this.model.root);
    const middle = box.getCenter(new L.Vector3());
    const away = box.getSize(new L.Vector3()).length() * 1.6;
    cam.position.set(1, 0.75, 1.25).setLength(away).add(middle);
    cam.lookAt(middle);
    this.render();
  }

  render(): void {
    this.renderer.render(this.scene, this.cam);
  }
}

/** The pixels of the view's canvas when it is drawn now. */
export function picture({ renderer, scene, cam }: PanelView): Uint8ClampedArray {
  renderer.render(scene, cam);
  const { width, height } = renderer.domElement;
  const surface = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  surface.drawImage(renderer.domElement, 0, 0);
  return surface.getImageData(0, 0, width, height).data;
}

/** The share of the model's pixels that clearly differ when the plain model, painted alike, takes the view's place. */
export function difference(view: PanelView, { root, meshes }: PlainModel): number {
  const { scene } = view;
  const ours = picture(view);
  const drawn = scene.children.filter((node) => !('isLight' in node) && node !== view.cam);
  const { onBeforeRender } = scene;
  for (const [i, mesh] of meshes.entries()) {
    const { material, visible, renderOrder } = view.meshes[i];
    Object.assign(mesh, { material, visible, renderOrder });
  }
  scene.remove(...drawn);
  scene.onBeforeRender = () => {};
  const empty = picture(view);
  scene.add(root);
  const plain = picture(view);
  scene.remove(root);
  scene.add(...drawn);
  scene.onBeforeRender = onBeforeRender;
  let [model, clear] = [0, 0];
  for (let i = 0; i < plain.length; i += 4) {
    const apart = (a: Uint8ClampedArray, b: Uint8ClampedArray) =>
      Math.max(Math.abs(a[i] - b[i]), Math.abs(a[i + 1] - b[i + 1]), Math.abs(a[i + 2] - b[i + 2]));
    if (apart(plain, empty) > 0) model++;
    if (apart(plain, ours) > 32) clear++;
  }
  return clear / model;
}
