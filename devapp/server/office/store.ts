// The projects' folders of a room, and the files that the app holds on the phone for a page to read.
import type { FileStamp, FolderEntry, Project } from '../../../viewer/office/actions.ts';
import type { Project as Description } from '../../sample/description.ts';
import { docx } from '../../sample/office/docx.ts';
import { arabicOffer, englishOffer } from '../../sample/office/offers.ts';
import { SAMPLE_PATHS, SAMPLE_PROJECT, type SampleName } from '../../sample/office/paths.ts';
import { arabicQuantities, partsCsv, priceList } from '../../sample/office/workbooks.ts';
import { siteTime } from '../done-list.ts';
import { inSample, projectOf } from '../project.ts';
import type { Context, Room, ServedFile } from '../types.ts';
import { convertFile } from './converter/formats.ts';
import { hasConverter } from './converter/program.ts';

export interface FolderFile {
  /** From the project's root, with slashes. */
  path: string;
  /** A sample is made when it is first read. */
  bytes(): Promise<Uint8Array>;
  modified: string;
}

interface ProjectFolder {
  folders: Set<string>;
  /** By `keyOf` their paths. */
  files: Map<string, FolderFile>;
}

/** As on the server's disk, names that differ only in letter case are one. */
const keyOf = (path: string) => path.toLowerCase();

export const joinPath = (...parts: string[]): string => parts.filter(Boolean).join('/');
export const dirOf = (path: string): string => path.slice(0, Math.max(0, path.lastIndexOf('/')));
export const nameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1);
export const extOf = (path: string): string => /\.(\w+)$/.exec(path)?.[1].toLowerCase() ?? '';

export function projectsOf(room: Room): Project[] {
  const { number, title, customer } = projectOf(room);
  return [
    { id: SAMPLE_PROJECT, no: number, name: title, client: customer },
    ...inSample(room, [
      { id: 121, no: 'P-26121', name: 'Central Hospital, east wing', client: 'City Health Cluster' },
      { id: 127, no: 'P-26127', name: 'مجمع النخيل السكني', client: 'شركة النخيل للتطوير' },
      { id: 96, no: 'P-25096', name: 'Cold Store 3', client: 'Harbour Foods' },
      { id: 130, no: '', name: 'Enquiry: school canteen', client: '' },
    ]),
  ];
}

/** How a project is named in the screen's head. */
export function labelOf(room: Room, pid: number): string {
  const project = projectsOf(room).find(({ id }) => id === pid);
  return project ? `${project.no || `#${pid}`} — ${project.name}` : '';
}

const WRITTEN = {
  offer: (project: Description) => docx(englishOffer(project)),
  'offer-ar': (project: Description) => docx(arabicOffer(project)),
  prices: priceList,
  'prices-ar': arabicQuantities,
  csv: async (project: Description) => partsCsv(project),
};

/** The samples in old formats, by the sample that the converter makes each of. Without it they are not there. */
const TWINS: Partial<Record<SampleName, SampleName>> = { doc: 'offer-ar', xls: 'prices', ods: 'prices' };

async function makeSample(room: Room, name: SampleName): Promise<Uint8Array> {
  const twin = TWINS[name];
  if (!twin) return WRITTEN[name as keyof typeof WRITTEN](projectOf(room));
  return convertFile(await sampleBytes(room, twin), extOf(SAMPLE_PATHS[twin]), name);
}

/** Rooms share the samples' bytes. */
const made = new Map<string, Promise<Uint8Array>>();

function sampleBytes(room: Room, name: SampleName): Promise<Uint8Array> {
  const key = `${room.sample} ${name}`;
  const bytes = made.get(key) ?? makeSample(room, name);
  made.set(key, bytes);
  bytes.catch(() => made.delete(key));
  return bytes;
}

/** A file's time as the folders write it. */
export const folderTime = (time: number): string => siteTime(time).replace('T', ' ');

const FIRST_DAY = '2026-11-12 09:30:00';

function freshFolder(room: Room, pid: number): ProjectFolder {
  const folder: ProjectFolder = { folders: new Set(['', 'Letters', 'Offers', 'Prices']), files: new Map() };
  if (pid !== SAMPLE_PROJECT) return folder;
  const names = (Object.keys(SAMPLE_PATHS) as SampleName[]).filter((name) => !TWINS[name] || hasConverter());
  for (const name of names)
    add(folder, { path: SAMPLE_PATHS[name], bytes: () => sampleBytes(room, name), modified: FIRST_DAY });
  for (const { name } of inSample(room, [{ name: 'Site' }, { name: 'مراسلات' }]))
    folder.folders.add(name.replace(/[\\/]/g, ' '));
  return folder;
}

function add({ folders, files }: ProjectFolder, file: FolderFile): void {
  files.set(keyOf(file.path), file);
  for (let dir = dirOf(file.path); dir; dir = dirOf(dir)) folders.add(dir);
}

const folderOf = (room: Room, pid: number): ProjectFolder | undefined =>
  projectsOf(room).some(({ id }) => id === pid)
    ? room.part(`folder of ${pid}`, () => freshFolder(room, pid))
    : undefined;

export const hasFolder = (room: Room, pid: number, dir: string): boolean =>
  folderOf(room, pid)?.folders.has(dir) ?? false;

export const fileAt = (room: Room, pid: number, path: string): FolderFile | undefined =>
  folderOf(room, pid)?.files.get(keyOf(path));

export const stampOf = async ({ bytes, modified }: FolderFile): Promise<FileStamp> => ({
  modified,
  size: (await bytes()).length,
});

/** What lies directly in a folder that exists. Paths are written as the server's disk does, with backslashes. */
export function entriesOf(room: Room, pid: number, dir: string): FolderEntry[] {
  const { folders, files } = folderOf(room, pid)!;
  const all = [
    ...[...files.values()].map(({ path, modified }) => ({ path, modified, is_dir: false })),
    ...[...folders].map((path) => ({ path, modified: FIRST_DAY, is_dir: true })),
  ];
  return all
    .filter(({ path }) => path && dirOf(path) === dir)
    .map(({ path, ...entry }) => ({ name: nameOf(path), rel: path.replaceAll('/', '\\'), ...entry }));
}

/** Writes into a project that exists. A file that is replaced keeps its name's letter case and gets a later time. */
export function writeFile({ room, now }: Context, pid: number, path: string, bytes: Uint8Array): FolderFile {
  const old = fileAt(room, pid, path);
  let time = now();
  while (old && folderTime(time) === old.modified) time += 1000;
  const file = { path: old?.path ?? path, bytes: async () => bytes, modified: folderTime(time) };
  add(folderOf(room, pid)!, file);
  return file;
}

export function removeFile(room: Room, pid: number, path: string): void {
  folderOf(room, pid)?.files.delete(keyOf(path));
}

/** How many files the phone keeps; the oldest goes first. */
const HELD = 60;

const heldOf = (room: Room) => room.part('office files', () => new Map<string, ServedFile>());

/** Keeps bytes on the phone and answers the address under which a page reads them. */
export function hold(ctx: Context, bytes: Uint8Array, type = 'application/octet-stream'): string {
  const held = heldOf(ctx.room);
  const key = `office-${crypto.randomUUID()}`;
  held.set(key, { type, bytes });
  if (held.size > HELD) held.delete(held.keys().next().value!);
  return ctx.address('doc', key);
}

export const heldFile = (room: Room, key: string): ServedFile | null => heldOf(room).get(key) ?? null;
