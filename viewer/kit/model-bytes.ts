// Fetches a 3D model's file from the address that the app gave for it.

/** True only for an address on the page's own origin; what is no address is not. */
function sameOrigin(address: string): boolean {
  try {
    return new URL(address, location.href).origin === location.origin;
  } catch {
    return false;
  }
}

/** The least a GLB file can hold: its header and the head of one chunk. */
const LEAST_BYTES = 20;

/**
 * The bytes of a model. It may come only from the app's own origin, or from `devUrl`, which a developer names when the
 * page runs outside the app.
 */
export async function fetchAb(url: string, devUrl?: string | null): Promise<ArrayBuffer> {
  if (url !== devUrl && !sameOrigin(url)) throw new Error('not same-origin');
  const response = await fetch(url, { credentials: 'same-origin' });
  if (!response.ok) throw new Error(`http ${response.status}`);
  const bytes = await response.arrayBuffer();
  if (bytes.byteLength < LEAST_BYTES) throw new Error('empty');
  return bytes;
}
