// The numbers of a geometry's attribute, however the file stored them.
import type { BufferAttribute, InterleavedBufferAttribute } from 'three';

/** Values one after another: the attribute's own array, or a copy when they are interleaved or scaled. */
export function valuesOf(attribute: BufferAttribute | InterleavedBufferAttribute): ArrayLike<number> {
  if (!('isInterleavedBufferAttribute' in attribute) && !attribute.normalized) return attribute.array;
  const { count, itemSize } = attribute;
  const values = new Float32Array(itemSize * count);
  for (let i = 0, at = 0; i < count; i++)
    for (let k = 0; k < itemSize; k++) values[at++] = attribute.getComponent(i, k);
  return values;
}
