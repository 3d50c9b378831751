// The converter's program draws any local file that an SVG picture names, whatever its settings say.
import { gunzipSync } from 'node:zlib';

/** A picture is known by its content, not by its name, and may be packed or in UTF-16. */
export function isLinkingSvg(bytes: Uint8Array): boolean {
  let plain = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length);
  try {
    if (plain[0] === 0x1f && plain[1] === 0x8b) plain = gunzipSync(plain, { maxOutputLength: 50_000_000 });
  } catch {
    return true;
  }
  const textOf = (part: Buffer) => part.toString('latin1').replaceAll('\0', '');
  return (
    /<svg|DOCTYPE.*svg/is.test(textOf(plain.subarray(0, 4096))) &&
    /[<:](fe)?image\b|<!ENTITY/i.test(textOf(plain))
  );
}
