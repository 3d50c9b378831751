/** One wire of a panel's wire list, as the server sends it. Short keys: thousands of rows travel. */
export interface WireRow {
  /** Key of the wire. */
  k: string;
  /** Wire number; '' when the connection has none: the wire is then named by its ends. */
  n?: string;
  /** Colour code in capitals (RD, BU, GNYE). */
  c?: string;
  /** Cross-section in mm². */
  s?: string | number;
  /** FROM and TO ends, device tag and terminal joined by a colon. */
  f?: string;
  t?: string;
  /** The same ends as the CAD export names them, used when `f` or `t` is empty. */
  fe?: string;
  te?: string;
  /** 1 when that export end is a named potential, not a device tag. */
  fp?: 0 | 1;
  tp?: 0 | 1;
  /** Tag hints of the ends. */
  fx?: string;
  tx?: string;
  /** 3D node ids of the parts at each end. */
  fn?: string[];
  tn?: string[];
  /** Page label and PDF page (0 = none). */
  pg?: string;
  pp?: number;
  /** Done, by whom (name, employee id) and when (the site's local time). */
  d?: 0 | 1;
  by?: string;
  be?: number;
  at?: string;
  /** "bridge" between two terminals, "pe" for a protective earth wire. */
  cl?: string;
  /** Location of the wire's panel. */
  loc?: string;
}

/** Where a wire runs on a drawing page, in 1/10000 of the page, origin top-left. Boxes are [x, y, w, h]. */
export interface WirePathEntry {
  k: string;
  /** "w" or absent: the wire's own entry on this page; "f", "t": the page of its FROM or TO end. */
  e?: 'w' | 'f' | 't';
  /** 1 when the route was traced. */
  ok?: 0 | 1;
  /** Polylines, each a flat list x0, y0, x1, y1, … */
  pl?: number[][];
  lab?: number[];
  f?: number[];
  t?: number[];
}

/** One tappable label of a page: the keys of the wires it belongs to and its box. */
export interface LabelStack {
  ks: string[];
  b: number[];
  /** 1 when it belongs to exactly one wire. */
  own: 0 | 1;
}

/** A wire near a tap, with its distance in screen pixels. */
export interface WireHit {
  k: string;
  d: number;
  how: string;
}
