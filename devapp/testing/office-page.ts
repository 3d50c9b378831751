// Opens the Word / Excel screen for a browser test, and reaches into the project's folder behind it.
import { randomUUID } from 'node:crypto';
import type { Page } from 'playwright-core';
import { inject } from 'vitest';
import { SAMPLE_PATHS, type SampleName } from '../sample/office/paths.ts';
import { foldersOf } from '../shell/folders.ts';
import { openGated } from './gate.ts';
import { liveOf } from './live.ts';
import type { OpenOptions } from './open.ts';

export interface OfficePageOptions extends OpenOptions {
  /** A sample; the English offer unless given. The address's other switches (`query`) stand in server/office.ts. */
  doc?: SampleName;
  /** A file of the test's own, which is put into the sample project's folder and opened. */
  file?: { name: string; bytes: Uint8Array };
  /** Actions whose first answer is held back. With any, the page is handed over without waiting for the document. */
  held?: string[];
}

/** Settles when the document or the failure view is shown, and nothing runs behind the busy layer. */
export const untilSettled = (page: Page) =>
  page.waitForFunction(
    () =>
      document.getElementById('busy')!.hidden &&
      !document.querySelector('#head .ring, #msg:not([hidden]) .ring'),
    null,
    { polling: 25 },
  );

export async function openOfficePage({ doc = 'offer', file, held = [], ...options }: OfficePageOptions = {}) {
  const room = options.room ?? randomUUID();
  const folder = foldersOf(inject('address'), { room, sample: String(options.query?.sample ?? '') });
  const path = file?.name ?? SAMPLE_PATHS[doc];
  if (file) await folder.write(path, file.bytes);
  const screen = await openGated(
    'office',
    { ...options, room, query: { file: path, ...options.query } },
    ...held,
  );
  const { page } = screen;
  if (held.length === 0) await untilSettled(page);
  return {
    ...screen,
    /** Of the opened file, in the sample project's folder. */
    path,
    /** `read`, `write`, `remove` and `list`, as a colleague at a computer would. */
    folder,
    /** The room's live documents, as the owner of the samples at another computer. */
    live: liveOf(inject('address'), { room, role: 'manager' }),
    /** The byte value that the latest call of an action brought. */
    async sent(action: string, slot = 'file'): Promise<Uint8Array> {
      const { n } = (await screen.calls(action)).at(-1)!;
      return (await page.request.get('/app/sent', { params: { room, call: n, file: slot } })).body();
    },
  };
}
