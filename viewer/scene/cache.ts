// The models shown last, in memory: going back to one needs neither the app nor a download.

const MOST = 3;
const MOST_BYTES = 64 * 2 ** 20;

/** Checksum and bytes, the last used first. */
let kept: { sha: string; ab: ArrayBuffer }[] = [];

/** The bytes of a model that is still in memory, or null. */
export function cacheGet(sha: string): ArrayBuffer | null {
  const found = sha ? kept.find((entry) => entry.sha === sha) : undefined;
  if (!found) return null;
  kept = [found, ...kept.filter((entry) => entry !== found)];
  return found.ab;
}

/** Keeps a model's bytes, and of the others as many as there is room for. The newest stays whatever its size. */
export function cachePut(sha: string, ab: ArrayBuffer): void {
  if (!sha || ab.byteLength === 0) return;
  let total = 0;
  kept = [{ sha, ab }, ...kept.filter((entry) => entry.sha !== sha)].filter((entry, i) => {
    total += entry.ab.byteLength;
    return i === 0 || (i < MOST && total <= MOST_BYTES);
  });
}
