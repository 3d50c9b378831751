// The part data in a panel's model.
import type { Mesh, Object3D, Vector3 } from 'three';

/** The part data that a node of a panel's GLB carries as its extras. */
export interface PartNodeData {
  /** Node id within its export; a node without one is no part. */
  id?: string | number | null;
  /** enclosure, door, plate, rail, duct, copper, device, drilling or other (also when absent). */
  kind?: string;
  /** The tag shown to people, and the full tag as the CAD drawing writes it. */
  tag?: string;
  dt?: string;
  desc?: string;
  /** Only in the models made for staff. */
  part_numbers?: string[];
  type?: string;
}

/** One part of the loaded model that can be tapped, found and hidden. */
export interface ModelPart {
  id: string;
  node: Object3D;
  kind: string;
  /** Display group of the kind, or "door". */
  group: string;
  tag: string;
  dt: string;
  desc: string;
  type: string;
  /** Part numbers. */
  pns: string[];
  /** The meshes it owns; with none it is listed but never drawn, counted or picked. */
  meshes: Mesh[];
  /** Centre of its box in world space, computed on first use. */
  c: Vector3 | null;
  /** A device mounted on a door. */
  onDoor: boolean;
  /** Volume in mm³ (0 unless its surface is closed) and surface in mm² of its meshes, once they were needed. */
  _barVA?: readonly [number, number];
}
