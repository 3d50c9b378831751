// A renderer with its camera, lights, touch controls and flights.

import type { Object3D, PerspectiveCamera, Scene, Vector3, WebGLRenderer } from 'three';
import type { OrbitControls } from 'three/addons/controls/OrbitControls.js';
import { preventFling } from '../kit/fling.ts';
import type { SceneLibrary, ViewHooks } from './contract.ts';
import { type Flight, flightAt } from './flight.ts';
import { type Eye, type Lens, planesAfterZoom, planesFor } from './framing.ts';
import type { Vec3 } from './vectors.ts';

const LIGHT = 0xeef1f5;
const DARK = 0x1b2129;

const FIELD_OF_VIEW = 35;
/** How long flights take, and slides of the view shift alone, ms. */
const FLIGHT = 380;
const SLIDE = 260;
/** A view shift or a change of it below this counts as none, pixels. */
const LEAST_SHIFT = 0.5;

/** The limits of the controls as shares of the model's radius. */
const CLOSEST = 0.004;
const FARTHEST = 14;

/**
 * Scene, camera with its lights, and touch controls on one canvas. Draws a frame only when something changed, never
 * in an idle loop. What stands in the scene is the business of those who extend it.
 */
export class CameraStage {
  readonly renderer: WebGLRenderer;
  readonly scene: Scene;
  readonly cam: PerspectiveCamera;
  readonly ctl: OrbitControls;
  model: Object3D | null = null;
  radius = 1;
  dead = false;
  lost = false;

  private pending = 0;
  private flight: Flight | null = null;
  /** How far above the canvas's middle the camera's target is drawn, pixels. */
  protected shift = 0;
  private gesture = false;
  /** The stage's size and the pixel ratio when they were last looked at. */
  private fitted = '';
  private readonly leaving = new AbortController();

  /** `still`: the user prefers reduced motion. Throws when the device has no graphics for it. */
  constructor(
    readonly L: SceneLibrary,
    protected readonly stage: HTMLElement,
    canvas: HTMLCanvasElement,
    protected readonly hooks: ViewHooks,
    private readonly still: boolean,
  ) {
    this.renderer = new L.WebGLRenderer({
      canvas,
      antialias: true,
      alpha: false,
      powerPreference: 'high-performance',
    });
    this.renderer.outputColorSpace = L.SRGBColorSpace;
    this.scene = new L.Scene();
    this.cam = new L.PerspectiveCamera(FIELD_OF_VIEW, 1, 0.01, 500);
    this.light();
    this.ctl = this.controls(canvas);
    this.followSize();
    canvas.addEventListener('webglcontextlost', (event) => this.onLost(event), {
      signal: this.leaving.signal,
    });
    canvas.addEventListener('webglcontextrestored', () => hooks.restored?.(), {
      signal: this.leaving.signal,
    });
  }

  /** The lights move with the camera: what is looked at is lit. */
  private light(): void {
    const { L, scene, cam } = this;
    scene.add(cam, new L.HemisphereLight(0xffffff, 0x9aa2ad, 1.15));
    for (const [strength, at] of [
      [1.5, [0.6, 0.9, 1]],
      [0.45, [-1, -0.3, -0.5]],
    ] as [number, Vec3][]) {
      const lamp = new L.DirectionalLight(0xffffff, strength);
      lamp.position.set(...at);
      lamp.target.position.set(0, 0, -1);
      cam.add(lamp, lamp.target);
    }
  }

  private controls(canvas: HTMLCanvasElement): OrbitControls {
    preventFling(canvas);
    const ctl = new this.L.OrbitControls(this.cam, canvas);
    Object.assign(ctl, {
      enableDamping: true,
      dampingFactor: 0.14,
      screenSpacePanning: true,
      zoomToCursor: true,
      rotateSpeed: 0.85,
      zoomSpeed: 1.1,
      panSpeed: 0.9,
    });
    ctl.addEventListener('change', () => {
      this.render();
      if (this.gesture) this.hooks.move?.();
    });
    ctl.addEventListener('start', () => {
      this.stopFlight();
      this.gesture = true;
    });
    ctl.addEventListener('end', () => {
      this.gesture = false;
    });
    return ctl;
  }

  private followSize(): void {
    let asked = 0;
    const later = () => {
      cancelAnimationFrame(asked);
      asked = requestAnimationFrame(() => this.resize());
    };
    const observer = new ResizeObserver(later);
    observer.observe(this.stage);
    this.leaving.signal.addEventListener('abort', () => {
      cancelAnimationFrame(asked);
      observer.disconnect();
    });
    this.resize();
  }

  /** Sizes renderer and camera to the stage. It happens by itself a frame after the stage has changed. */
  resize(): void {
    const { clientWidth: width, clientHeight: height } = this.stage;
    const ratio = Math.min(2, window.devicePixelRatio || 1);
    const size = `${width} ${height} ${ratio}`;
    if (this.dead || size === this.fitted) return;
    this.fitted = size;
    if (!width || !height) return;
    this.renderer.setPixelRatio(ratio);
    this.renderer.setSize(width, height, false);
    this.cam.aspect = width / height;
    this.applyShift();
    this.cam.updateProjectionMatrix();
    // Sizing has emptied the canvas.
    if (this.model) this.drawNow();
    else this.render();
  }

  private onLost(event: Event): void {
    // Without this the browser never gives the context back.
    event.preventDefault();
    if (this.dead) return;
    this.lost = true;
    this.flight = null;
    this.hooks.lost?.();
  }

  /** The dark background for "dark", else the light one. */
  setBg(mode: string): void {
    this.scene.background = new this.L.Color(mode === 'dark' ? DARK : LIGHT);
    this.render();
  }

  /** Asks for one frame. */
  render(): void {
    if (this.pending || this.dead) return;
    this.pending = requestAnimationFrame((now) => this.drawFrame(now));
  }

  private drawNow(): void {
    cancelAnimationFrame(this.pending);
    this.drawFrame(performance.now());
  }

  private drawFrame(now: number): void {
    this.pending = 0;
    if (this.dead || this.lost) return;
    if (this.flight) this.fly(now);
    this.ctl.update();
    if (!this.flight && this.model) {
      const away = this.cam.position.distanceTo(this.ctl.target);
      const planes = planesAfterZoom(away, this.cam.near, this.radius);
      if (planes) this.setPlanes(planes);
    }
    this.renderer.render(this.scene, this.cam);
    this.hooks.frame?.();
    if (this.flight) this.render();
  }

  private setPlanes({ near, far }: { near: number; far: number }): void {
    this.cam.near = near;
    this.cam.far = far;
    this.cam.updateProjectionMatrix();
  }

  /** Limits the controls to the size of what stands in the scene. */
  protected limit(radius: number): void {
    this.radius = radius;
    this.ctl.minDistance = radius * CLOSEST;
    this.ctl.maxDistance = radius * FARTHEST;
  }

  /** The camera's field of view as framing needs it. */
  protected get lens(): Lens {
    return { tan: Math.tan((this.cam.fov * Math.PI) / 360), aspect: this.cam.aspect };
  }

  /** The direction from the target to the camera; null when they coincide. */
  protected towardsCamera(): Vec3 | null {
    const way = this.cam.position.clone().sub(this.ctl.target);
    return way.lengthSq() > 1e-12 ? way.normalize().toArray() : null;
  }

  /** A camera like the stage's own that stands elsewhere. */
  protected cameraAt({ position, target, near, far }: Eye): PerspectiveCamera {
    const camera = new this.L.PerspectiveCamera(this.cam.fov, this.cam.aspect, near, far);
    camera.position.set(...position);
    camera.lookAt(...target);
    camera.updateMatrixWorld();
    return camera;
  }

  private place({ position, target }: Pick<Eye, 'position' | 'target'>): void {
    this.cam.position.set(...position);
    this.ctl.target.set(...target);
  }

  private fly(now: number): void {
    const { eye, shift, arrived } = flightAt(this.flight!, now);
    const { way } = this.flight!;
    if (eye) this.place(eye);
    if (arrived) this.flight = null;
    if (shift !== this.shift) this.applyShift(shift);
    if (arrived && way) this.setPlanes(way);
    else this.cam.updateProjectionMatrix();
  }

  /** Flies the camera to a place, or puts it there at once. */
  protected flyTo(eye: Eye, animate: boolean, shift: number): void {
    this.dropMotion();
    if (!animate || this.still) {
      this.flight = null;
      this.place(eye);
      this.applyShift(shift);
      this.setPlanes(eye);
      this.ctl.update();
    } else {
      const { cam, ctl } = this;
      const from = { position: cam.position.toArray(), target: ctl.target.toArray() };
      this.flight = {
        begun: performance.now(),
        lasts: FLIGHT,
        way: { from, to: eye, near: eye.near, far: eye.far },
        fromShift: this.shift,
        toShift: shift,
      };
      this.setPlanes({ near: Math.min(cam.near, eye.near), far: Math.max(cam.far, eye.far) });
    }
    this.render();
  }

  /** Forgets the rotation, pan and zoom that the controls would still carry out. */
  private dropMotion(): void {
    const { cam, ctl } = this;
    const [position, target] = [cam.position.clone(), ctl.target.clone()];
    ctl.enableDamping = false;
    ctl.update();
    ctl.enableDamping = true;
    cam.position.copy(position);
    ctl.target.copy(target);
  }

  /** The user's finger stops a flight where it is. */
  private stopFlight(): void {
    if (!this.flight) return;
    const { way, toShift } = this.flight;
    this.flight = null;
    this.applyShift(toShift);
    this.setPlanes({ near: Math.min(this.cam.near, way?.near ?? this.cam.near), far: this.cam.far });
  }

  protected dropFlight(): void {
    this.flight = null;
  }

  /** Puts the camera where its flight leads. */
  protected landFlight(): void {
    if (this.flight) this.fly(Number.POSITIVE_INFINITY);
  }

  /** Draws the camera's target, and with it all it looks at, so many pixels above the middle of the canvas. */
  setShift(px: number, animate?: boolean): void {
    const shift = px <= LEAST_SHIFT ? 0 : px;
    if (this.flight) {
      this.flight.toShift = shift;
      return;
    }
    if (Math.abs(shift - this.shift) < LEAST_SHIFT) return;
    if (animate && !this.still) {
      this.flight = {
        begun: performance.now(),
        lasts: SLIDE,
        way: null,
        fromShift: this.shift,
        toShift: shift,
      };
    } else {
      this.applyShift(shift);
      this.cam.updateProjectionMatrix();
    }
    this.render();
  }

  protected applyShift(shift = this.shift): void {
    const { clientWidth: width, clientHeight: height } = this.stage;
    this.shift = shift <= LEAST_SHIFT ? 0 : shift;
    if (this.shift && width && height) this.cam.setViewOffset(width, height, 0, this.shift, width, height);
    else this.cam.clearViewOffset();
  }

  /** Flies the camera to a place of the caller's choice. */
  flyCam(position: Vector3, target: Vector3, animate = true): void {
    const planes = planesFor(position.distanceTo(target), this.radius);
    this.flyTo({ position: position.toArray(), target: target.toArray(), ...planes }, animate, 0);
  }

  /** Releases the graphics context and everything else. */
  dispose(): void {
    if (this.dead) return;
    this.dead = true;
    this.flight = null;
    cancelAnimationFrame(this.pending);
    this.leaving.abort();
    for (const step of this.disposeSteps())
      try {
        step();
      } catch {
        // A lost context may refuse; the next step still frees what it can.
      }
  }

  /** What there is to release, in order. */
  protected disposeSteps(): (() => void)[] {
    const { ctl, renderer } = this;
    return [
      () => ctl.dispose(),
      () => renderer.renderLists.dispose(),
      () => renderer.dispose(),
      () => renderer.forceContextLoss(),
    ];
  }
}
