// Saving with real pictures and a real PDF, which other programs read back.
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { samplePanel } from '../../../devapp/sample/offer/panels.ts';
import { openDrawingPage, untilDrawn } from '../../../devapp/testing/drawing-page.ts';
import { fileForOthers } from '../../../devapp/testing/pdf-programs.ts';
import { swipe } from '../../../devapp/testing/touch.ts';
import type { drawSave } from '../drawing/headless.ts';
import type { SaveRequest } from '../drawing/record.ts';

/** In the page: the bodies of the saves so far. */
declare const saves: SaveRequest[];

const watchSaves = (page: Page) =>
  page.evaluate(() => {
    const { api } = drawing.host;
    Object.assign(window, { saves: [] });
    drawing.host.api = (path, options) => {
      if (path === '/paneldraw/save') saves.push(options?.body as SaveRequest);
      return api(path, options);
    };
  });

const lastSave = (page: Page) => page.evaluate(() => JSON.parse(JSON.stringify(saves.at(-1))) as SaveRequest);

const drafts = (page: Page) =>
  page.evaluate(() => Object.keys(localStorage).filter((key) => key.includes('draft')));

test('a part is dragged, saved and published; a drag during the save stays unsaved', async (context) => {
  const file = fileForOthers(context);
  const screen = await openDrawingPage({ panel: 'SMDB-1', size: 'tablet' });
  const { page, command, hold, answered, release } = screen;
  await watchSaves(page);
  await screen.showTab('inside');
  const pid = await page.evaluate(
    () => drawing.auto.views.inside.items.find((pl) => pl.role === 'incomer')!.pid,
  );
  async function drag() {
    const { x, y } = await screen.pointOf(pid);
    await swipe(page, [
      [x, y],
      [x + 40, y],
    ]);
    return page.evaluate(() => drawing.moves.items);
  }

  const sent = await drag();
  await hold('api', { path: '/paneldraw/save' });
  await command('save');
  await answered('api');
  const later = await drag();
  await release('api');
  expect(later).not.toEqual(sent);
  expect((await lastSave(page)).moves.items).toEqual(sent);
  expect([await page.evaluate(() => drawing.dirty), await drafts(page)]).toEqual([
    true,
    [expect.any(String)],
  ]);

  await command('publish');
  await page.locator('.sheet .key.main').tap();
  await page.getByText('In Orvel ✓').waitFor();
  const published = await lastSave(page);
  expect([published.moves.items, await drafts(page)]).toEqual([later, []]);

  writeFileSync(file, Buffer.from(published.pdf_base64, 'base64'));
  execFileSync('qpdf', ['--check', file]);
  expect(Number(execFileSync('qpdf', ['--show-npages', file]))).toBe(published.svg.length);
  expect(String(execFileSync('pdftotext', [file, '-']))).toContain(`PD-${samplePanel('SMDB-1').id}`);
  expect(published.svg[0]).toContain('data:image/jpeg');

  // Reopened from the server by a page whose editor's script is missing.
  await page.evaluate(async () => {
    const PD = window.VaroPanelDraw!;
    delete PD.edit;
    await (PD.drawSave as typeof drawSave)(drawing.host, drawing.orvelId(), { publish: false });
  });
  const { svg, moves, scene, jpg_base64, drawing_id } = published;
  expect(await page.evaluate(() => saves.length)).toBe(3);
  expect(await lastSave(page)).toMatchObject({ svg, moves, scene, jpg_base64, drawing_id });
  expect(screen.errors).toEqual([]);
});

test('without an editor a saved drawing is downloaded with its edits', async (context) => {
  const file = fileForOthers(context);
  const { page, command } = await openDrawingPage({
    panel: 'SMDB-2',
    size: 'small',
    lang: 'ar',
    // The app's page does not start without the script, so here it is the editor that fails to mount.
    prepare: (page) =>
      page.addInitScript(() =>
        addEventListener('DOMContentLoaded', () => delete window.VaroPanelDraw!.edit!.mount),
      ),
  });
  const moved = await page.evaluate(
    () => drawing.view!.views.inside.items.filter((pl) => pl.moved && pl.pk).length,
  );
  expect([moved, await page.evaluate(() => drawing.canEdit)]).toEqual([2, false]);

  for (const kind of ['jpg', 'pdf']) {
    const [download] = await Promise.all([page.waitForEvent('download'), command(kind)]);
    expect(download.suggestedFilename()).toMatch(new RegExp(`^SMDB-2-Rev.+-drawing\\.${kind}$`));
    await download.saveAs(file);
    if (kind === 'pdf') execFileSync('qpdf', ['--check', file]);
    else expect(readFileSync(file).toString('latin1', 6, 10)).toBe('JFIF');
    await untilDrawn(page);
  }
});
