/** How a route is drawn, and what it takes for it to be drawn at all. */
export const CFG = {
  /** Route data and model may be this far apart, mm. */
  tolMm: 1.2,
  /** Sides of the tube. */
  sides: 8,
  /** The route, the balls at its FROM and TO end, the ducts that it runs through. */
  orange: 0xff6a00,
  from: 0x1565c0,
  to: 0x2e7d32,
  duct: 0xff8c8c,
  ductA: 0.42,
  /** Opacity of the copy that shows through everything. */
  ghostA: 0.42,
  /** The most that enclosure and doors hide while a route is shown, and what they hide of a door wire. */
  seeA: 0.2,
  doorA: 0.1,
  /** The route may leave the model's box this far, mm. */
  maxMarginMm: 6,
  /** The camera goes no nearer than to a ball of this radius, m. */
  minViewM: 0.26,
} as const;
