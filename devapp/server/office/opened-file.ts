// The file that a window was opened with, as the app has it on the phone.
import { SAMPLE_PATHS, SAMPLE_PROJECT, type SampleName } from '../../sample/office/paths.ts';
import type { Context } from '../types.ts';
import { fileAt, nameOf } from './store.ts';

export interface PhoneFile {
  name: string;
  bytes: Uint8Array;
}

/** Where the file that the address names lies. Attachments and files on the phone are copies of it. */
export function placeOf({ query }: Context): { pid: number; path: string } {
  const sample = SAMPLE_PATHS[query.get('doc') as SampleName] ?? SAMPLE_PATHS.offer;
  return { pid: Number(query.get('pid')) || SAMPLE_PROJECT, path: query.get('file') ?? sample };
}

/** Windows of one address share it, and a page that is loaded again finds it. */
function windowOf({ room, query }: Context) {
  const address = [...query].filter(([name]) => !['action', 'trouble', 'window'].includes(name));
  return room.part(`office window ${address}`, (): { opened?: PhoneFile; saved?: PhoneFile } => ({}));
}

/** Brings the address's file to the phone as it is now; undefined when there is none. */
export async function openFile(ctx: Context): Promise<PhoneFile | undefined> {
  const { pid, path } = placeOf(ctx);
  const bytes = await fileAt(ctx.room, pid, path)?.bytes();
  const opened = bytes && { name: nameOf(path), bytes };
  Object.assign(windowOf(ctx), { opened, saved: undefined });
  return opened;
}

/** The file as it was opened: for an attachment, what the e-mail holds. */
export const openedFile = (ctx: Context): PhoneFile | undefined => windowOf(ctx).opened;

/** The file as it was last saved. */
export const savedFile = (ctx: Context): PhoneFile | undefined => windowOf(ctx).saved ?? openedFile(ctx);

export function keepAsSaved(ctx: Context, file: PhoneFile): void {
  windowOf(ctx).saved = file;
}
