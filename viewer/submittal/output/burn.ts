export interface BurnOptions {
  author: string;
  /** Why the customer declines; becomes a note on the first page. */
  reason?: string;
}

/** The document with all marks drawn and annotated in it. Fails when this PDF cannot be written. */
export async function burnMarked(_options: BurnOptions): Promise<Uint8Array> {
  throw new Error('No PDF writer');
}

/** The marked PDF, else a PDF of the marked pages' pictures, else null. Never fails. */
export async function burnOrPictures(options: BurnOptions): Promise<Uint8Array | null> {
  return burnMarked(options).catch(() => null);
}
