/** The limits by which the analysis tells the parts of an enclosure apart; lengths in metres. */
export const DEF = {
  /** A piece is big when it reaches this share of its list's extent: eyes, handles and hinges don't widen the body. */
  bigFrac: 0.4,
  /** A frame post is this share of the body's height, and between these limits across and deep: no sheet's edge. */
  postMinH: 0.8,
  postMaxXZ: 0.1,
  postMinXZ: 0.008,
  /** Posts no further apart than this stand together. */
  gap: 0.12,
  /** Posts that divide a panel stand this near to its front and to its back. */
  faceTol: 0.15,
  /** Posts of two cabinets bolted together meet within this. */
  abut: 0.005,
  /** Height of a plinth or canopy without a name; a named one may be 50 mm higher. */
  capMinH: 0.04,
  capMaxH: 0.35,
  /** Its least share of the enclosure's width and depth. */
  capMinW: 0.6,
  capMinD: 0.5,
  /** A section differs from the body when its height or depth is further off than this. */
  sameTol: 0.01,
};

export type Limits = typeof DEF;

/** The limits of one call: those given replace the usual ones, other keys mean nothing. */
export function limitsWith(given: Partial<Record<keyof Limits, unknown>> = {}): Limits {
  const limits = { ...DEF };
  for (const key of Object.keys(DEF) as (keyof Limits)[])
    if (Object.hasOwn(given, key)) limits[key] = Number(given[key]);
  return limits;
}
