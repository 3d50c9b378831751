/**
 * What an invented project is made of. Drawings, 3D models, wire lists and workshop items are all made from
 * these records, so that one change shows everywhere.
 *
 * Everything is in millimetres. A panel is seen from the front: x to the right, y up from the floor, z from
 * the back towards the viewer; the origin is the left end of the body, on the floor, at the back. What sits on a surface (a
 * mounting plate, a door) is placed on that surface instead: x to the right and y up from its lower left corner.
 */

export type Point = readonly [x: number, y: number, z: number];

/** A box from its corner with the smallest x, y, z. */
export interface Box {
  x: number;
  y: number;
  z: number;
  w: number;
  h: number;
  d: number;
}

export interface Project {
  number: string;
  title: string;
  titleAr: string;
  customer: string;
  site: string;
  siteAr: string;
  /** Revision letter of the drawing set, and its date as YYYY-MM-DD. */
  revision: string;
  date: string;
  drawn: string;
  checked: string;
  panels: Panel[];
}

export interface Panel {
  /** The panel's key everywhere in the system, also its location on the drawings (+MDB). */
  loc: string;
  name: string;
  title: string;
  titleAr: string;
  /** Panels with the same text are exact copies of each other. */
  twin: string;
  supply: Supply;
  /** The enclosure without plinth and canopy. */
  body: Box;
  sections: Section[];
  steel: Steel[];
  surfaces: Surface[];
  rails: Rail[];
  ducts: Duct[];
  bars: Bar[];
  devices: Device[];
  /** What the single line diagram shows below the busbars, from left to right; empty without a diagram. */
  feeders: Feeder[];
  sheets: WiringSheet[];
  /** The wire routes were traced in an older run of the 3D export, when the panel stood this far beside, mm. */
  routesOff?: number;
}

export interface Supply {
  volts: string;
  amps: number;
  /** Short-time withstand current, kA for one second. */
  icw: number;
  ip: string;
  from: string;
}

/** One cabinet of a panel that stands beside the next. */
export interface Section {
  x: number;
  w: number;
  title: string;
}

/** A part of the enclosure: posts and beams of the frame, sheets, plinth, canopy, lifting eyes. */
export interface Steel {
  id: string;
  look: 'post' | 'beam' | 'sheet' | 'plinth' | 'canopy' | 'eye' | 'gland';
  desc: string;
  partNumber: string;
  box: Box;
}

/** What things are mounted on. `z` is the face that carries them: the front of a plate, the outside of a door. */
export interface Surface {
  id: string;
  type: 'plate' | 'door';
  /** Its number among the surfaces of its type, from 1. */
  n: number;
  x: number;
  y: number;
  z: number;
  w: number;
  h: number;
  /** Thickness, behind `z`. */
  t: number;
  /** Doors: the side with the hinges, seen from the front. */
  hinge?: 'left' | 'right';
  partNumber: string;
}

/** A DIN rail, placed by its lower left corner. */
export interface Rail {
  id: string;
  on: string;
  x: number;
  y: number;
  w: number;
  h: number;
  d: number;
  partNumber: string;
}

/** A slotted wire duct with its cover. */
export interface Duct {
  /** Its tag on the drawings, such as -U31. */
  tag: string;
  on: string;
  x: number;
  y: number;
  w: number;
  h: number;
  d: number;
  partNumber: string;
}

/** A copper bar: a rectangle of `width` × `thick` drawn along `points`, its middle line in panel coordinates. */
export interface Bar {
  id: string;
  /** Bars of one busbar share a tag (-WB1); the phase names the bar in it. */
  tag: string;
  phase: 'L1' | 'L2' | 'L3' | 'N' | 'PE';
  width: number;
  thick: number;
  /** The axis along which the width lies; the bar bends only across it. */
  across: 'x' | 'y' | 'z';
  points: Point[];
  partNumber: string;
}

/** The shape of a device in 3D and on the layout drawings. */
export type Look =
  | 'acb'
  | 'mccb'
  | 'mcb'
  | 'motorbreaker'
  | 'contactor'
  | 'relay'
  | 'module'
  | 'psu'
  | 'fuse'
  | 'spd'
  | 'ct'
  | 'ring'
  | 'terminals'
  | 'holder'
  | 'socket'
  | 'heater'
  | 'thermostat'
  | 'light'
  | 'lamp'
  | 'button'
  | 'selector'
  | 'estop'
  | 'handle'
  | 'meter'
  | 'fan';

/** A terminal of a device, from the device's lower left corner. */
export interface Pin {
  name: string;
  x: number;
  y: number;
}

/** A product as its maker's catalogue has it. */
export interface PartType {
  partNumber: string;
  maker: string;
  desc: string;
  look: Look;
  poles: number;
  /** Rated current, A; 0 where none is stated. */
  amps: number;
  w: number;
  h: number;
  /** Depth behind or above the surface it is mounted on. */
  d: number;
  /** Door devices: how far it stands out of the door. */
  front?: number;
  /** Door devices: the hole to punch. */
  hole?: { shape: 'circle' | 'square'; w: number; h: number };
  colour?: 'red' | 'green' | 'yellow' | 'white' | 'blue' | 'black';
  pins: Pin[];
}

/** One device of a panel. */
export interface Device extends PartType {
  id: string;
  /** -Q1, -K3, -X1 …; empty for accessories. */
  tag: string;
  /** What it does in this panel: "Pump P1". */
  use: string;
  /** An accessory's plate: the device it belongs to. */
  label?: string;
  on: string;
  /** The rail that carries it. */
  rail?: string;
  /** Lower left corner on its surface. */
  x: number;
  y: number;
  /** Distance between the surface and the device's back. */
  standoff: number;
}

export interface Feeder {
  tag: string;
  to: string;
  load: string;
  cable: string;
}

/** How a part of a device is drawn on a wiring page. */
export type SymbolKind =
  | 'no'
  | 'nc'
  | 'push-no'
  | 'push-nc'
  | 'estop-nc'
  | 'switch-no'
  | 'thermo-nc'
  | 'thermo-no'
  | 'coil'
  | 'lamp'
  | 'terminal'
  | 'comb'
  | 'mcb'
  | 'motorbreaker'
  | 'contactor'
  | 'fuses'
  | 'motor'
  | 'ct'
  | 'spd'
  | 'socket'
  | 'heater'
  | 'fan'
  | 'box'
  | 'bars';

/** A symbol on a wiring page, millimetres from the page's top left corner. */
export interface Place {
  tag: string;
  as: SymbolKind;
  /** The terminals it shows: pairs of top and bottom, or the top row, "|", and the bottom row for a box. */
  pins: string[];
  x: number;
  y: number;
  /** Boxes and bars: how wide. Combs: from one terminal to the next. */
  w?: number;
  /** Printed inside or beside the symbol. */
  note?: string;
}

export type WireColour = 'RD' | 'BU' | 'BK' | 'BN' | 'GY' | 'WH' | 'OG' | 'VT' | 'GNYE';

/** One wire between two terminals. */
export interface Wire {
  /** Its key, unique in the project. */
  k: string;
  /** The number printed on it; empty when it has none. */
  n: string;
  colour: WireColour;
  /** Cross-section, mm². */
  size: number;
  /** Its ends as tag:terminal. */
  from: string;
  to: string;
  /** Wired before anybody opens the sample. */
  done?: { by: string; at: string };
  cl?: 'bridge' | 'pe';
  /** Where the line crosses over: this far below its upper terminal or, negative, above its lower one. */
  lane?: number;
}

/** A cable to something outside the panel. It is laid on the site, so its cores are in no wire list. */
export interface Cable {
  tag: string;
  /** Its cores, such as 4G2.5. */
  cores: string;
  /** Where it is marked on the page: its first core, and the height. */
  x: number;
  y: number;
  /** Its cores' ends, in pairs. */
  from: string[];
  to: string[];
}

/** A wiring page: what stands on it, and the wires drawn there. */
export interface WiringSheet {
  title: string;
  titleAr: string;
  places: Place[];
  wires: Wire[];
  cables: Cable[];
  /** Wires stand too close for upright labels: they are written upwards. */
  turned?: boolean;
  /** The page's own turn in the PDF. */
  rotate?: 90;
  /** Texts under the columns: what each circuit does. */
  captions: { x: number; text: string }[];
}
