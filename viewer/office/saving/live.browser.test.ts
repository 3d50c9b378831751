/*
 * Saves live documents from a joined window while other people go on changing them, and compares
 * what reaches the folder with the revision that was claimed for it. Both tests hold back one
 * answer of the server, let a change arrive in the gap, and then release the answer. The first
 * does this with a Word document during its conversion, the second with a workbook while its file
 * is being read. Requests are looked up by the person who made them, since others share the room.
 */
import { expect, it } from 'vitest';
import { type OfficePageOptions, openOfficePage, untilSettled } from '../../../devapp/testing/office-page.ts';
import { workbookFile } from '../../../devapp/testing/workbook-file.ts';
import { recordOf } from '../../codoc/model/grid-sheets.ts';
import { Sheet } from '../../codoc/model/sheet.ts';
import type { SheetOp, WordState } from '../../codoc/records.ts';
import type { SyncRequest } from '../../codoc/service.ts';
import { openXlsx } from '../sheet/xlsx/file.ts';
import { readXlsx } from '../sheet/xlsx/read.ts';

/** A window that has joined a live document. */
async function openJoined(options: OfficePageOptions) {
  // The test's own options come after the defaults, so they can replace the role and size. The
  // query is merged by itself, because spreading `options` alone would lose `src`.
  const screen = await openOfficePage({
    size: 'small',
    role: 'engineer',
    ...options,
    query: { src: 'live', ...options.query },
  });
  const { page } = screen;
  return {
    ...screen,
    save: () => page.locator('[data-a=save]').tap(),
    yes: () => page.locator('#sheet [data-yes]').tap(),
    shows: (selector: string, text: string) => page.locator(selector, { hasText: text }).waitFor(),
    /** What this person's window asked; others are in the room too. */
    asked: async (action: string) =>
      (await screen.calls(action)).filter(({ who }) => who === 'Lina Farouk').map(({ ask }) => ask),
  };
}

it('a saved file counts up to what the editor showed when it was read, also after a question', async () => {
  const { page, live, folder, path, hold, answered, release, sent, asked, save, yes, shows, errors } =
    await openJoined({ query: { live: 'offer', converter: 'fails' } });
  const body = page.frameLocator('.oframe').frameLocator('iframe').locator('body');
  // Stands in for the converted file, whose address the released answer gives below.
  await page.route('**/made/*', (route) => route.fulfill({ body: 'made' }));
  // The file in the folder now differs from the one the document knows, which brings up the second
  // question further down.
  await folder.write(path, new TextEncoder().encode('theirs'));
  await body.getByText('Thank you for your enquiry').tap();
  await page.keyboard.type('EARLY ');

  // The conversion stays unanswered until `release`. By then the editor has been read, but nothing
  // is written yet.
  await hold('convert');
  await save();
  await shows('#sheet', 'Keep a copy of the file as it was');
  await yes();
  await answered('convert');
  const [{ id }] = (await asked('co_open')) as [{ id: number }];
  // Read while the conversion is held and before LATE is written, so `rev` is the revision that
  // the file's content stands for.
  const { rev, state } = await live.get('open', { id });
  await live.write(id, { o: 'ins', id: 'late', after: (state as WordState).order[4], h: '<p>LATE</p>' });
  // Without this wait LATE might arrive only after the save, and the test would pass without
  // having tried anything.
  await body.getByText('LATE').waitFor();
  await release('convert', { ok: true, url: '/made/file' });
  await shows('#sheet', 'This file was changed in the folder');
  await yes();
  await shows('#toast', 'Saved to the project folder. Copy:');

  // The first request may not replace the changed file, the second may, after the person's yes.
  // Both must name the revision that was read, not the later one with LATE.
  expect(await asked('app_save')).toMatchObject([
    { codoc_id: id, rev, replace: 0 },
    { codoc_id: id, rev, replace: 1 },
  ]);
  // What went to the converter holds the person's own typing, but neither the late paragraph nor
  // any `data-` attribute of the editor.
  const html = new TextDecoder().decode(await sent('convert', 'html'));
  expect(html).toContain('EARLY');
  expect(html).not.toMatch(/LATE|data-/);
  expect(errors).toEqual([]);
});

it('a workbook that was only joined keeps what no grid shows, where the lines have moved to', async () => {
  const name = 'Book.xlsx';
  const rel = `Offers/${name}`;
  // The array formula, the validation and the defined name are things that must come through a
  // save from the old file. Each refers to a cell, so each has to move with the rows.
  const bytes = await workbookFile({
    sheets: [
      {
        xml: `<sheetData><row r="1"><c r="A1"><v>2</v></c></row>
          <row r="2"><c r="A2"><f t="array" ref="A2">SUM(Costs*2)</f><v>4</v></c></row></sheetData>
          <dataValidations><dataValidation type="whole" sqref="A2"/></dataValidations>`,
      },
    ],
    after: '<definedNames><definedName name="Costs">Sheet1!$A$1</definedName></definedNames>',
  });
  const { room, live, folder } = await openOfficePage({ file: { name: rel, bytes } });
  const file = (await folder.list('Offers')).find((entry) => entry.name === name)!;
  // Size and time are those of the file as it lies in the folder, so it counts as unchanged since
  // the sharing began.
  const stamp = { size: bytes.length, modified: file.modified };
  const [sheet] = (await readXlsx(bytes)).sheets;
  const { people } = await live.get('people', {});
  const { doc } = await live.post('create', {
    kind: 'sheet',
    name,
    state: JSON.stringify({ ...Sheet.empty(), s: { '#x1': recordOf(sheet) } }),
    src: JSON.stringify({ pid: 118, plabel: '', dir: 'Offers', rel, name, route: 'folder', stamp }),
    members: JSON.stringify(people.map(({ eid }) => ({ eid, role: 'edit' }))),
    note: '',
    link_only: 0,
  });

  // Inserts one row above the first. It is applied twice: here before the window joins, and later
  // in the middle of a save.
  const above: SheetOp = { o: 'rc', s: 'x1', d: 'r', at: 0, n: 1 };
  await live.write(doc.id, above);
  const joined = await openJoined({ room, query: { codoc: doc.id } });
  const { page, hold, answered, release, asked, save, yes, shows, errors } = joined;
  const stored = await folder.read(rel);
  await hold('folder_read');
  await save();
  // With the old file unreadable, its validation cannot be carried over. The question names that
  // loss and has the copy ticked, and a no must leave the stored file as it was.
  await release('folder_read', { ok: false, code: 'network' });
  await shows('#sheet', 'Replace “');
  await shows('#sheet', 'the new one loses data validation');
  expect(await page.isChecked('#sheet [data-f=keep]')).toBe(true);
  await page.locator('#sheet [data-no]').tap();
  await untilSettled(page);
  expect(await folder.read(rel)).toEqual(stored);

  const saved = async () => {
    const { package: parts, worksheets } = await openXlsx((await folder.read(rel))!);
    return `${await parts.text('xl/workbook.xml')} ${await parts.text(worksheets[0].path)}`;
  };
  /** Somebody changes the workbook; settles when this window shows it. */
  async function other(op: SheetOp) {
    const { rev = 0 } = await live.write(doc.id, op);
    // The window tells the server which revision it has reached in the body of its requests. One
    // at or past `rev` shows that the change has arrived.
    const shown = async () =>
      ((await asked('codoc')) as { body?: SyncRequest }[]).some(({ body }) => body && body.rev >= rev);
    await expect.poll(shown).toBe(true);
  }
  // The second row is inserted after the save has asked for the file and before it gets it.
  await hold('folder_read');
  await save();
  await answered('folder_read');
  await other(above);
  await release('folder_read');
  await yes();
  await shows('#toast', 'Saved to the project folder.');
  // The list has one entry, so the save that was declined sent no `app_save`.
  expect(await asked('app_save')).toMatchObject([{ rev: (await live.get('open', { id: doc.id })).rev }]);
  // Two rows were inserted above, so A1 of the defined name becomes A3, and A2 of the formula and
  // the validation becomes A4. The formula's text stays, as it refers to the cell by name.
  expect(await saved()).toMatch(
    /Sheet1!\$A\$3<.*<f t="array" ref="A4">SUM\(Costs\*2\)<.*<dataValidation type="whole" sqref="A4"/s,
  );

  // A cell that is only being typed in already warns on leaving, and Escape takes the warning back
  // with the text.
  const warnsOnLeaving = () => page.evaluate(() => window.onbeforeunload !== null);
  await page.locator('.sheet-grid').tap({ position: { x: 200, y: 300 } });
  await page.keyboard.type('late');
  await expect.poll(warnsOnLeaving).toBe(true);
  await page.keyboard.press('Escape');
  await expect.poll(warnsOnLeaving).toBe(false);

  // Keys count rows and columns from 0, so `5,0` is the cell A6.
  await other({ o: 'cell', s: 'x1', k: '5,0', v: { v: 7 } });
  await save();
  await untilSettled(page);
  expect(await saved()).toMatch(/<c r="A6"[^>]*><v>7<.*sqref="A4"/s);
  // Two readings in all, the failed one and the held one. The last save did without another and
  // still kept the validation at A4.
  expect([(await asked('folder_read')).length, errors]).toEqual([2, []]);
});
