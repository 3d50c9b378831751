// LibreOffice as a program: one process for each job, one job at a time, in a profile that follows no link.
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { cp, mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { findSoffice } from '../../../../scripts/soffice.mjs';

const root = resolve(import.meta.dirname, '../../../..');

/** For a process that hangs: a busy machine may need a minute for its start alone. */
const LIMIT_MS = 300_000;

/** The file is damaged, locked with a password, or more than the converter can do. */
export class Unconvertible extends Error {}

/** Asked anew each time: `npm start` installs it while the server runs. */
export const hasConverter = (): boolean => findSoffice() !== '';

/**
 * Left to itself it puts linked local files into its output and fetches what a document names. The first setting stops
 * the one; style sheets are still fetched, so everything goes to a proxy that does not exist.
 */
const SETTINGS: Record<string, Record<string, string | number | boolean>> = {
  'Office.Common/Security/Scripting': { BlockUntrustedRefererLinks: true, DisableMacrosExecution: true },
  'Inet/Settings': {
    ooInetProxyType: 2,
    ooInetHTTPProxyName: '127.0.0.1',
    ooInetHTTPProxyPort: 9,
    ooInetHTTPSProxyName: '127.0.0.1',
    ooInetHTTPSProxyPort: 9,
    ooInetFTPProxyName: '127.0.0.1',
    ooInetFTPProxyPort: 9,
  },
  // It would draw any local file that an SVG picture names, so it reads none. Documents store a PNG beside theirs.
  'TypeDetection.GraphicFilter/Filters/svg_Import': { Flags: 'NONE' },
  // Else Arabic text is saved as Hindi.
  'Office.Linguistic/General': { DefaultLocale_CTL: 'ar-SA' },
};

/** The letter fonts that stand in for the families which documents name, as they do in the editor. */
const STAND_INS = {
  Arial: ['Liberation Sans'],
  Calibri: ['Liberation Sans'],
  Tahoma: ['DejaVu Sans'],
  'Times New Roman': ['Liberation Serif', 'Noto Naskh Arabic'],
  'Simplified Arabic': ['Noto Naskh Arabic', 'Liberation Serif'],
  'Traditional Arabic': ['Noto Naskh Arabic', 'Liberation Serif'],
};

function fontsXml(): string {
  const family = (name: string) => `<family>${name}</family>`;
  const aliases = Object.entries(STAND_INS).map(
    ([name, fonts]) =>
      `<alias binding="same">${family(name)}<prefer>${fonts.map(family).join('')}</prefer></alias>`,
  );
  return `<fontconfig>${aliases.join('\n')}<include ignore_missing="yes">/etc/fonts/fonts.conf</include></fontconfig>`;
}

function settingsXml(): string {
  const items = Object.entries(SETTINGS).flatMap(([path, values]) =>
    Object.entries(values).map(
      ([name, value]) =>
        `<item oor:path="/org.openoffice.${path}"><prop oor:name="${name}" oor:op="fuse"><value>${value}</value></prop></item>`,
    ),
  );
  return `<?xml version="1.0" encoding="UTF-8"?>\n<oor:items xmlns:oor="http://openoffice.org/2001/registry">${items.join('\n')}</oor:items>`;
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch (failure) {
    return (failure as NodeJS.ErrnoException).code !== 'ESRCH';
  }
}

/** This server's own folder, with the profile in it. Those of servers that have ended are cleared away. */
async function makeHome(): Promise<string> {
  const homes = join(root, '.cache/converter');
  await mkdir(homes, { recursive: true });
  for (const name of await readdir(homes))
    if (!isRunning(Number.parseInt(name, 10))) await rm(join(homes, name), { recursive: true, force: true });
  const home = await mkdtemp(join(homes, `${process.pid}-`));
  await cp(join(root, 'viewer/office/fonts'), join(home, 'profile/user/fonts'), { recursive: true });
  await writeFile(join(home, 'fonts.conf'), fontsXml());
  return home;
}

function runProgram(home: string, args: string[]): Promise<void> {
  const env = { ...process.env, FONTCONFIG_FILE: join(home, 'fonts.conf') };
  return new Promise((done, fail) => {
    // The program starts others: a group of their own lets them all be ended.
    const child = spawn(findSoffice(), args, { stdio: 'ignore', detached: true, env });
    const end = () => child.pid && isRunning(-child.pid) && process.kill(-child.pid, 'SIGKILL');
    const timer = setTimeout(end, LIMIT_MS);
    process.once('exit', end);
    child.on('error', fail);
    child.on('close', (_code, signal) => {
      clearTimeout(timer);
      process.off('exit', end);
      if (signal) fail(new Unconvertible('The converter was stopped.'));
      else done();
    });
  });
}

/** Its reader of rich text opens the file that an INCLUDEPICTURE field names, whatever the settings say. */
function withoutIncludes(bytes: Uint8Array): Uint8Array {
  if (!Buffer.from(bytes.subarray(0, 8)).includes('{\\rtf')) return bytes;
  // Of the same length, as the text may hold counted bytes. The picture that the field has stored stays.
  return Buffer.from(
    Buffer.from(bytes).toString('latin1').replaceAll('INCLUDEPICTURE', 'IGNOREDPICTURE'),
    'latin1',
  );
}

export interface Job {
  bytes: Uint8Array;
  /** The input's extension. */
  from: string;
  /** The output's extension, and after a colon its filter. */
  to: string;
  /** The input's filter, where its content does not tell. */
  filter?: string;
}

let home = '';

async function work({ bytes, from, to, filter }: Job): Promise<Uint8Array> {
  if (!existsSync(home)) home = await makeHome();
  // Before every job: after a crash the program may have started over with its own settings.
  await writeFile(join(home, 'profile/user/registrymodifications.xcu'), settingsXml());
  const folder = await mkdtemp(join(home, 'job-'));
  try {
    const input = join(folder, `in.${from}`);
    await writeFile(input, withoutIncludes(bytes));
    await runProgram(home, [
      `-env:UserInstallation=${pathToFileURL(join(home, 'profile'))}`,
      '--headless',
      '--norestore',
      ...(filter ? [`--infilter=${filter}`] : []),
      ...['--convert-to', to, '--outdir', join(folder, 'out'), input],
    ]);
    // A refused file ends the program as well as any other: only the output tells.
    const output = join(folder, 'out', `in.${to.split(':')[0]}`);
    if (!existsSync(output)) throw new Unconvertible('The converter wrote nothing.');
    return await readFile(output);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

let queue: Promise<unknown> = Promise.resolve();

/** Rejects with `Unconvertible`. Two processes on one profile would fail, so jobs wait for each other. */
export function runJob(job: Job): Promise<Uint8Array> {
  const result = queue.then(() => work(job));
  queue = result.catch(() => {});
  return result;
}
