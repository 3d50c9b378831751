// The projects' folders as somebody at a computer reaches them, past any screen. Tests do it the same way.
import type { FolderEntry } from '../../viewer/office/actions.ts';
import { SAMPLE_PROJECT } from '../sample/office/paths.ts';
import { callsOf } from './computer.ts';

/** The folders of a room. Paths start at a project's root; the project is the sample unless given. */
export function foldersOf(origin: string, room: Record<string, string>) {
  const call = callsOf(origin, { ...room, who: 'Computer' });
  async function put(path: string, pid: number, base64?: string) {
    const answer = await call('folder_put', { pid, path }, base64);
    if (!answer.ok) throw new Error(answer.error);
  }
  return {
    write: (path: string, bytes: Uint8Array, pid = SAMPLE_PROJECT) => put(path, pid, base64Of(bytes)),
    remove: (path: string, pid = SAMPLE_PROJECT) => put(path, pid),
    /** Undefined when there is no such file. */
    async read(path: string, pid = SAMPLE_PROJECT): Promise<Uint8Array<ArrayBuffer> | undefined> {
      const answer = await call<{ url: string }>('folder_read', { pid, path, work: 1 });
      return answer.ok ? new Uint8Array(await (await fetch(origin + answer.url)).arrayBuffer()) : undefined;
    },
    async list(path: string, pid = SAMPLE_PROJECT): Promise<FolderEntry[]> {
      const answer = await call<{ entries: FolderEntry[] }>('folder_list', { pid, path });
      return answer.ok ? answer.entries : [];
    },
  };
}

function base64Of(bytes: Uint8Array): string {
  let text = '';
  for (let at = 0; at < bytes.length; at += 8192)
    text += String.fromCharCode(...bytes.subarray(at, at + 8192));
  return btoa(text);
}
