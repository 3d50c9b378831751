// Encodes a picture so that it stays under the app's size limit.
/** What the app takes of one picture, bytes; not 1 MiB. */
const CAP_MAX = 1_000_000;

const QUALITIES = [0.85, 0.75, 0.65, 0.55];

/** Encodes a canvas; null when the web view cannot. */
type Encoder = (quality: number) => Promise<Blob | null>;

export const encoderOf =
  (canvas: HTMLCanvasElement): Encoder =>
  (quality) =>
    new Promise((settle) => canvas.toBlob(settle, 'image/jpeg', quality));

/** The best picture that is small enough; the last one whatever its size, since the app decides. */
export async function capJpeg(encode: Encoder): Promise<Blob | null> {
  let picture: Blob | null = null;
  for (const quality of QUALITIES) {
    picture = await encode(quality);
    if (!picture || picture.size <= CAP_MAX) break;
  }
  return picture;
}
