import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openOfficePage, untilSettled } from '../../../../../devapp/testing/office-page.ts';
import { fingersOn } from '../../../../../devapp/testing/touch.ts';
import { workbookFile } from '../../../../../devapp/testing/workbook-file.ts';
import { oedLsCells } from '../../model/cells.ts';
import { readXlsx } from '../../xlsx/read.ts';

const LIST = [
  ['Item', 'Qty'],
  ['MCB', 4],
  ['ACB', 1],
  ['MCCB', 7],
];

function sheetOf(rows: (string | number)[][], hidden: number[] = [], after = '') {
  const cell = (v: string | number) =>
    typeof v === 'number' ? `<c><v>${v}</v></c>` : `<c t="inlineStr"><is><t>${v}</t></is></c>`;
  const row = (cells: (string | number)[], i: number) =>
    `<row${hidden.includes(i) ? ' hidden="1"' : ''}>${cells.map(cell).join('')}</row>`;
  return { xml: `<sheetData>${rows.map(row).join('')}</sheetData>${after}` };
}

async function openList(...others: ReturnType<typeof sheetOf>[]) {
  const file = { name: 'List.xlsx', bytes: await workbookFile({ sheets: [sheetOf(LIST), ...others] }) };
  const screen = await openOfficePage({ file, size: 'small' });
  const { page } = screen;
  await page.locator('[data-a=edit]').tap();
  await page.locator('.ed-tools').waitFor();
  /** The sheets of the file that Save writes. */
  async function saved() {
    await page.locator('[data-a=save]').tap();
    await page.locator('#sheet [data-yes]').tap();
    await page.locator('#head .is.saved').waitFor();
    await untilSettled(page);
    return (await readXlsx(await screen.sent('app_save'))).sheets;
  }
  return { ...screen, saved };
}

const tapKey = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().tap();

async function choose(page: Page, ...labels: string[]) {
  const menu = page.getByRole('menu');
  for (const label of labels)
    await menu
      .getByText(label, { exact: true })
      .or(menu.getByLabel(label, { exact: true }))
      .tap();
}

async function select(page: Page, range: string) {
  await page.locator('.name-box').fill(range);
  await page.keyboard.press('Enter');
}

async function useTool(page: Page, key: string) {
  await page.locator('[data-a=xtools]').tap();
  await page.locator(`[data-tool=${key}]`).first().tap();
}

const isDirty = async (page: Page) => (await page.locator('#head .is.changed').count()) > 0;
const back = (page: Page) => page.evaluate(() => window.__varoBack!());

it('adds, renames, moves, hides, shows and removes sheets', async () => {
  const { page, errors } = await openList();
  const tabs = async () => (await page.getByRole('tab').allInnerTexts()).map((name) => name.trim());
  const openTab = page.getByRole('tab', { selected: true });
  const [first] = await tabs();

  await tapKey(page, 'Add a sheet');
  await openTab.tap();
  await choose(page, 'Rename…');
  await page.getByLabel('Name', { exact: true }).fill('Q1/Q2');
  await page.keyboard.press('Enter');
  expect(await page.getByRole('dialog').innerText()).toContain('cannot contain');
  await page.getByLabel('Name', { exact: true }).fill('أسعار');
  await page.keyboard.press('Enter');
  await openTab.tap();
  await choose(page, 'Move left');
  expect(await tabs()).toEqual(['أسعار', first]);
  await choose(page, 'Hide');
  expect(await tabs()).toEqual([first]);
  await tapKey(page, 'All sheets');
  await choose(page, 'أسعار');

  await openTab.tap();
  await choose(page, 'Delete…');
  expect([await back(page), await back(page), await tabs()]).toEqual([true, false, ['أسعار', first]]);
  await openTab.tap();
  await choose(page, 'Delete…');
  await tapKey(page, 'Delete');
  expect(await tabs()).toEqual([first]);
  expect(errors).toEqual([]);
});

it('saves what the tool bar, the long press and the find bar changed', async () => {
  const { page, errors, saved } = await openList();
  await select(page, 'B2:B4');
  await tapKey(page, 'Bold');
  expect(await page.getByLabel('Bold').getAttribute('aria-pressed')).toBe('true');
  await tapKey(page, 'Fill colour');
  await choose(page, 'Bright yellow');
  await tapKey(page, 'Merge cells');
  await tapKey(page, 'Cancel');

  await tapKey(page, 'Find and replace');
  await page.keyboard.type('mc');
  await page.getByPlaceholder('Replace with').fill('R');
  await tapKey(page, 'Replace all');
  expect(await page.evaluate(() => document.activeElement?.ariaLabel)).toBe('Replace with');
  await back(page);

  // On the first row's header. Lifting the finger leaves the menu open.
  const cells = (await page.locator('.cells').boundingBox())!;
  const fingers = await fingersOn(page);
  await fingers.down([cells.x + 10, cells.y + 35]);
  await page.getByRole('menu').waitFor();
  await fingers.up();
  await choose(page, 'Insert row above');

  expect(oedLsCells((await saved())[0])).toMatchObject({
    '1_0': { v: 'Item' },
    '2_0': { v: 'RB' },
    '3_0': { v: 'ACB' },
    '4_0': { v: 'RCB' },
    '4_1': { v: 7, bl: 1, bg: '#ffff00' },
  });
  expect(errors).toEqual([]);
});

it('stays clean under a filter, frozen panes and tools that do nothing; edits spare the rows that a filter of the file hides', async () => {
  const list = [
    ['Item', 'Make', 'Price'],
    ['MCB', 'ABB', 30],
    ['ACB', 'Hager', 900],
    ['RCBO', 'ABB', 80],
    ['Relay', 'Hager', 40],
    ['SPD', 'ABB', 60],
  ];
  const filter = `<autoFilter ref="A1:C6"><filterColumn colId="1"><filters><filter val="ABB"/></filters></filterColumn></autoFilter>`;
  const { page, errors, saved, calls } = await openList(sheetOf(list, [2, 4], filter));
  // The switch to Edit gave one.
  await expect.poll(() => calls('haptic')).toHaveLength(1);
  await useTool(page, 'merge');
  expect(await page.locator('#toast').innerText()).toContain('This could not be done on the selection.');
  expect(await calls('haptic')).toHaveLength(1);
  for (const key of ['unmerge', 'frow', 'filter']) await useTool(page, key);

  await tapKey(page, 'Sort and filter');
  await choose(page, 'Choose values…');
  await page.getByPlaceholder('Search').fill('mc');
  await tapKey(page, 'OK');
  await select(page, 'B2:B4');
  await expect.poll(() => page.locator('.count .lead').textContent()).toBe('Sum: 11');
  expect(await isDirty(page)).toBe(false);

  await select(page, 'A2:A3');
  await useTool(page, 'rbelow');

  await page.getByRole('tab').last().tap();
  await select(page, 'C2:C6');
  await useTool(page, 'sortd');
  await page.getByText('Sort whole rows?').waitFor();
  await page.keyboard.press('Enter');
  // Row 3 lies between them, hidden.
  await select(page, '2:4');
  await page.keyboard.press('ContextMenu');
  await choose(page, 'Rows', 'Delete 2 rows');

  // The button in the corner of B1.
  const view = (await page.locator('.cells').boundingBox())!;
  await page.touchscreen.tap(view.x + 150, view.y + 36);
  const box = page.getByRole('dialog');
  await box.getByText('Hager').tap();
  await box.getByText('ABB').tap();
  await tapKey(page, 'OK');
  const [sheet, filtered] = await saved();
  expect(sheet.frozen).toBeDefined();
  expect(oedLsCells(sheet)).toMatchObject({ '2_0': { v: 'ACB' }, '4_0': { v: 'MCCB' } });
  const cells = Object.values(oedLsCells(filtered)).map(({ v }) => v);
  expect(cells.slice(3)).toEqual(['ACB', 'Hager', 900, 'Relay', 'Hager', 40, 'MCB', 'ABB', 30]);
  expect(filtered.config?.rowhidden).toEqual({ 3: 0 });
  expect(filtered.filters?.[0].choices).toEqual(new Map([[1, new Set(['Hager'])]]));
  expect(errors).toEqual([]);
});

it('speaks Arabic, with menus and questions from the right and the tool bar from the left', async () => {
  const { page, errors } = await openOfficePage({
    doc: 'prices',
    lang: 'ar',
    size: 'small',
    query: { mode: 'edit' },
  });
  const left = async (name: string) => (await page.getByLabel(name, { exact: true }).last().boundingBox())!.x;
  expect(await left('تراجع')).toBeLessThan(await left('إعادة'));
  // Addresses, names of functions and samples of formats stand at a line's end.
  const english = () =>
    page
      .locator('.ed-tools button, .grid-layer button, .grid-layer h2, .grid-layer p')
      .evaluateAll((all) =>
        all
          .map((one) => one.ariaLabel ?? one.querySelector('.words')?.textContent ?? one.textContent!)
          .filter((text) => !/[\u0621-\u064a]/.test(text)),
      );
  for (const menu of ['تنسيق الأرقام', 'لون التعبئة', 'الحدود', 'محاذاة', 'تدوير النص', 'دالة', 'تجميد']) {
    await tapKey(page, menu);
    await page.getByRole('menu').waitFor();
    expect(await english()).toEqual([]);
    if (menu === 'محاذاة') expect(await left('يسار')).toBeLessThan(await left('يمين'));
    await back(page);
  }
  await select(page, 'B2:B3');
  await page.keyboard.press('ContextMenu');
  expect(await page.getByRole('menu').evaluate((menu) => getComputedStyle(menu).direction)).toBe('rtl');
  await choose(page, 'الصفوف', 'ارتفاع الصف…');
  await page.getByRole('dialog').getByRole('textbox').fill('x');
  await page.keyboard.press('Enter');
  expect(await page.getByRole('alert').innerText()).toBe('اكتب المقاس رقماً.');
  expect(await english()).toEqual([]);
  expect(errors).toEqual([]);
});
