// The routes of a panel's wires, as the server sends them.
/** A box in millimetres: x to x + sizeX and so on. */
export interface RouteBox {
  x: number;
  y: number;
  z: number;
  sizeX: number;
  sizeY: number;
  sizeZ: number;
}

/** One traced wire of a panel. */
export interface RouteWire {
  /** Key in the context's wire list; absent for a connection that has none. */
  k?: string;
  /** The document's own key. */
  wireKey: string;
  /** Millimetres in the document's frame, from the FROM end to the TO end; fewer than two = nothing to draw. */
  points: [number, number, number][];
  fs: string;
  ts: string;
  colour?: string;
  sizeMm2?: number;
  /** Lengths in mm: drawn route, slack, door swing (above 0 marks a door wire), cut length. */
  routeMm?: number;
  slackMm?: number;
  swingMm?: number;
  cutMm?: number;
  /** Names of the ducts it runs through, in order. */
  ducts?: string[];
  /** "EPLAN", "CORRECTED", "COMPUTED" or "STRAIGHT". */
  pointsAre?: string;
  minLengthApplied?: boolean;
  class?: string;
  source?: string;
}

export interface DuctSummary {
  /** Full tag of the duct. */
  name: string;
  box: RouteBox;
  /** `wireKey`s of the wires that run in it. */
  wires: string[];
  /** Null = not known yet. */
  fillPercent: number | null;
}

/** The routes of one panel's wires, and the frame they are given in. */
export interface RouteDocument {
  /** "ok", "skipped" (no routes for this panel type), "refused" or anything else (none). */
  state?: string;
  reason?: string;
  wires?: RouteWire[];
  ductsSummary?: DuctSummary[];
  frame?: {
    glbFrame?: {
      rootRotationQuaternion?: [number, number, number, number];
      offsetMm?: [number, number, number];
    };
    enclosureBox?: RouteBox;
    doorPosition?: string;
  };
}
