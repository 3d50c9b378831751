// The cabinets that stand side by side in a panel.
import { boxOver, type SizeBox, unionOf } from './boxes.ts';
import type { Limits } from './limits.ts';
import type { Piece } from './pieces.ts';
import type { MeasureAnalysis } from './record.ts';

/** Posts that stand together. */
interface Cluster {
  x0: number;
  x1: number;
  posts: Piece[];
}

/** How far an outermost cluster may stand inside the panel's side and still stand for it, metres. */
const SIDE = 0.1;

/**
 * Divides the body where frame posts stand from front to back, or else where one cabinet's shell ends and the next
 * begins. `parts` are the enclosure's without plinth and canopy, `big` those of them that make the body.
 */
export function sectionsOf(
  parts: readonly Piece[],
  big: readonly SizeBox[],
  body: SizeBox,
  limits: Limits,
): Pick<MeasureAnalysis, 'rule' | 'sections' | 'posts'> {
  const enclosure = parts.filter(({ kind }) => kind === 'enclosure');
  const posts = enclosure.filter((piece) => isPost(piece, body, limits));
  const bays = postEdges(clustersOf(posts, body, limits), body, limits.abut);
  const edges = bays.length > 0 ? bays : shellEdges(enclosure, body);
  if (edges.length === 0) return { rule: 'single', sections: [boxOver(body)], posts: posts.length };
  const sections = edges.slice(1).map((edge, i) => secOf(edges[i], edge, big, body));
  return { rule: edges === bays ? 'bays' : 'shells', sections, posts: posts.length };
}

function isPost({ x0, x1, w, h, d }: Piece, body: SizeBox, { postMinH, postMinXZ, postMaxXZ }: Limits) {
  const middle = (x0 + x1) / 2;
  return (
    h >= postMinH * body.h &&
    [w, d].every((side) => side >= postMinXZ && side <= postMaxXZ) &&
    middle >= body.x0 - 0.01 &&
    middle <= body.x1 + 0.01
  );
}

/** The posts from left to right in clusters; those that don't reach from front to back are left out. */
function clustersOf(posts: readonly Piece[], body: SizeBox, { gap, faceTol }: Limits): Cluster[] {
  const clusters: Cluster[] = [];
  for (const post of [...posts].sort((a, b) => a.x0 - b.x0 || a.x1 - b.x1)) {
    const last = clusters.at(-1);
    if (last && post.x0 <= last.x1 + gap) {
      last.posts.push(post);
      last.x1 = Math.max(last.x1, post.x1);
    } else clusters.push({ x0: post.x0, x1: post.x1, posts: [post] });
  }
  return clusters.filter(
    ({ posts }) =>
      posts.some(({ z1 }) => z1 >= body.z1 - faceTol) && posts.some(({ z0 }) => z0 <= body.z0 + faceTol),
  );
}

/** The edges of the sections between clusters; none when the posts divide nothing. */
function postEdges(clusters: readonly Cluster[], body: SizeBox, abut: number): number[] {
  const first = clusters[0];
  const last = clusters.at(-1);
  if (!first || !last || first === last) return [];
  const atLeft = first.x0 <= body.x0 + SIDE;
  const atRight = last.x1 >= body.x1 - SIDE;
  const left = atLeft ? first.x0 : body.x0;
  const right = atRight ? last.x1 : body.x1;
  if (clusters.length > 2)
    return [left, ...clusters.slice(1, -1).map((cluster) => dividerOf(cluster, abut)), right];
  // Of two clusters one may stand inside, when a side of the panel has no posts of its own.
  if (!atLeft) return [body.x0, dividerOf(first, abut), last.x1];
  if (!atRight) return [first.x0, dividerOf(last, abut), body.x1];
  return [];
}

/** Where a cluster divides two cabinets: at the joint of two posts bolted together, else in its middle. */
function dividerOf({ x0, x1, posts }: Cluster, abut: number): number {
  const middle = (x0 + x1) / 2;
  let best: number | null = null;
  for (const a of posts)
    for (const b of posts) {
      if (a.x0 >= b.x0 || Math.abs(b.x0 - a.x1) > abut) continue;
      const joint = (a.x1 + b.x0) / 2;
      if (best === null || Math.abs(joint - middle) < Math.abs(best - middle)) best = joint;
    }
  return best ?? middle;
}

/** The edges between cabinets that are one shell each; none unless such shells fill the body. */
function shellEdges(enclosure: readonly Piece[], body: SizeBox): number[] {
  const shells = enclosure
    .filter(({ w, h, d }) => h >= 0.8 * body.h && d >= 0.8 * body.d && w >= 0.15 && w <= 0.95 * body.w)
    .sort((a, b) => a.x0 - b.x0 || b.w - a.w);
  const row: Piece[] = [];
  for (const shell of shells) if (row.length === 0 || shell.x0 >= row.at(-1)!.x1 - 0.01) row.push(shell);
  const filled = row.reduce((sum, { w }) => sum + w, 0);
  if (row.length < 2 || filled < 0.9 * body.w) return [];
  const joints = row.slice(1).map(({ x0 }, i) => (row[i].x1 + x0) / 2);
  return [row[0].x0, ...joints, row.at(-1)!.x1];
}

/** The section from `a` to `b` along the width, as high and deep as what stands wholly in it. */
function secOf(a: number, b: number, big: readonly SizeBox[], body: SizeBox): SizeBox {
  const inside = unionOf(big.filter(({ x0, x1 }) => x0 >= a - 0.01 && x1 <= b + 0.01));
  if (!inside) return boxOver({ ...body, x0: a, x1: b });
  const { y0, y1, z0, z1 } = inside;
  return boxOver({ x0: a, x1: b, y0: Math.max(y0, body.y0), y1: Math.min(y1, body.y1), z0, z1 });
}
