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
  /** Further nodes of the devices at each end. */
  fd?: string[];
  td?: string[];
  /** Page label and PDF page (0 = none). */
  pg?: string;
  pp?: number;
  /** Done, by whom (name, employee id) and when (the site's local time). */
  d?: 0 | 1;
  by?: string;
  be?: number;
  at?: string;
  /** 1 while the app keeps the Done or Undo in its offline queue. */
  pend?: 0 | 1;
  /** The same text for the same wire on identical panels. */
  sg?: string;
  /** "bridge" between two terminals, "pe" for a protective earth wire. */
  cl?: string;
  /** Location of the wire's panel. */
  loc?: string;
  /** Cut length in metres. */
  cm?: number | null;
  /** 1 when it has a route in the 3D layout; else `rx` tells why not ("no_points": its length comes from a rule). */
  rt?: 0 | 1;
  rx?: string;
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
  /** The boxes of its label, of its FROM and TO terminal, and of those ends' device tags. */
  lab?: number[];
  f?: number[];
  t?: number[];
  fg?: number[];
  tg?: number[];
  /** The ends as read from the drawing, where the wire list has none. */
  ff?: string;
  tf?: string;
  /** 1 when that end is a named potential, not a device. */
  fpt?: 0 | 1;
  tpt?: 0 | 1;
  /** 1 when the end was read from a device whose lines have no pin names. */
  pa?: 0 | 1;
  /** The drawn line's width in 1/10000 of the page's. */
  lw?: number;
  /** Why the route was not traced: "several" when the list does not say which of a device's lines it is. */
  why?: string;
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
