/*
 * Draws one loaded mesh through a copy that uses the same geometry and hangs in the workshop's
 * group. The loaded mesh stays the record, and sync carries its state over to the copy.
 */
import type { LineSegments, Mesh } from 'three';
import type { EdgeSwitch, Workshop } from './chunk.ts';

/** A mesh that cannot share a buffer, because of a texture, colours of its own or its size; drawn as a copy. */
export class Loner {
  readonly meshes: readonly [Mesh];
  private readonly draw: Mesh;
  private lines: LineSegments | null = null;

  constructor(
    private readonly workshop: Workshop,
    mesh: Mesh,
  ) {
    this.meshes = [mesh];
    this.draw = new workshop.L.Mesh(mesh.geometry);
    // The place is taken once, so the mesh's world matrix must be up to date by now; sync does not
    // carry later moves over.
    this.draw.matrixAutoUpdate = false;
    this.draw.matrix.copy(mesh.matrixWorld);
    workshop.group.add(this.draw);
  }

  sync(): void {
    const [{ visible, material, renderOrder, userData }] = this.meshes;
    Object.assign(this.draw, { visible, material, renderOrder });
    if (this.lines) this.lines.visible = (userData.l3dEdges as EdgeSwitch).visible;
  }

  findEdges(): void {
    if (this.lines) return;
    const { L, edgesOf, edgeLook } = this.workshop;
    const [{ geometry, userData }] = this.meshes;
    // The index pairs point into the mesh's own positions, so no points are copied.
    const pairs = new L.BufferGeometry()
      .setAttribute('position', geometry.attributes.position)
      .setIndex(new L.BufferAttribute(edgesOf(geometry), 1));
    this.lines = new L.LineSegments(pairs, edgeLook);
    this.draw.add(this.lines);
    userData.l3dEdges = { visible: true } satisfies EdgeSwitch;
  }

  dispose(): void {
    this.lines?.geometry.dispose();
  }
}
