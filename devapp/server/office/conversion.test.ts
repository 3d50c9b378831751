/*
 * Puts small documents through the conversions and looks for the outcome in the XML of the
 * resulting packages, in the editor's HTML or in the text of a PDF. Sample DOCX files are built in
 * memory and their XML is edited to hold what the sample builder is not asked for. The tests cover
 * a round trip through the editor, text that must not show, references to outside files, and
 * refusals by the service. Where a conversion has to run, `needConverter` comes first.
 */
import { execFileSync } from 'node:child_process';
import { rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { createCanvas } from '@napi-rs/canvas';
import JSZip from 'jszip';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { project } from '../../sample/index.ts';
import { docx } from '../../sample/office/docx.ts';
import { arabicOffer } from '../../sample/office/offers.ts';
import { needConverter } from '../../testing/converter.ts';
import { fileForOthers } from '../../testing/pdf-programs.ts';
import { openRoom } from '../../testing/room.ts';
import { CONVERTER_PATIENCE } from '../../testing/timeouts.ts';
import { convertFile, htmlToFile, wordToHtml } from './converter/formats.ts';

vi.setConfig({ testTimeout: CONVERTER_PATIENCE });

const png = (w: number, h: number) => createCanvas(w, h).encodeSync('png');

/**
 * Joins the text of the matching parts. With no match the answer is an empty string, on which a
 * negative check would pass, so each part read here also has a positive one.
 */
async function partsOf(bytes: Uint8Array, names: RegExp): Promise<string> {
  const parts = (await JSZip.loadAsync(bytes)).file(names);
  return (await Promise.all(parts.map((part) => part.async('string')))).join('');
}

/**
 * Alters the archive in place, and the part must exist. The bytes change only with the next
 * `generateAsync`.
 */
const change = async (zip: JSZip, path: string, how: (text: string) => string) =>
  zip.file(path, how(await zip.file(path)!.async('string')));

it('carries an Arabic offer to the editor and back, with what was added there', async (test) => {
  needConverter(test);
  // As in a DOC, the headings are in a list that shows no number.
  const zip = await JSZip.loadAsync(await docx(arabicOffer(project)));
  await change(zip, 'word/styles.xml', (xml) =>
    xml.replace('<w:outlineLvl', '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="9"/></w:numPr>$&'),
  );
  // The space in `<w:num ` keeps the search from stopping at `<w:numbering` or `<w:numFmt`. The
  // new definition has an empty `w:lvlText`, by which `dropBlankLists` knows a list without
  // numbers.
  await change(zip, 'word/numbering.xml', (xml) =>
    xml.replace(
      '<w:num ',
      `<w:abstractNum w:abstractNumId="9"><w:lvl w:ilvl="0"><w:pStyle w:val="Heading1"/><w:numFmt w:val="none"/>
        <w:lvlText w:val=""/></w:lvl></w:abstractNum><w:num w:numId="9"><w:abstractNumId w:val="9"/></w:num>$&`,
    ),
  );
  const opened = await wordToHtml(await zip.generateAsync({ type: 'uint8array' }), 'docx');
  // The one list left is a bulleted one. A heading still tied to list 9 would add another list tag
  // here.
  expect(opened.html.match(/<[ou]l/g)).toEqual(['<ul']);
  expect(opened).toMatchObject({ dir: 'rtl', page: { w: 11906, top: 1418, header: 709 } });
  expect(opened.css).not.toMatch(/direction|text-align|@page/);
  // Each piece aims at one correction: a style against an attribute, padding as indent, list items
  // with and without a paragraph, a table nearly as wide as the text, a picture far wider, and
  // columns in per cent.
  const added = `<p align="right" style="text-align: center">centred</p><p style="padding-right: 40px">indented</p>
    <ul><li>listed</li><li><p>above</p><table width="660"><tr><td>wide</td></tr></table></li></ul>
    <p><img src="data:image/png;base64,${png(3000, 300).toString('base64')}"></p>
    <table style="width: 100%" border="1"><col style="width: 25%"><col style="width: 75%"><tr><td>cell</td><td>2</td></tr></table>`;
  // Unequal sides would show a swap of left and right. They leave 11906 − 1001 − 905 = 10000 twips
  // for the text, on which the widths below rest.
  const page = { ...opened.page, left: 1001, right: 905 };
  const html = opened.html.replace('<div title="footer">', `${added}$&`);
  const saved = await htmlToFile({ ...opened, html, page }, 'docx');

  const body = await partsOf(saved, /word\/document\.xml$/);
  const paragraphOf = (text: string) => body.split('<w:p>').find((one) => one.includes(text));
  expect(await partsOf(saved, /header\d/)).toContain('فارو');
  expect(await partsOf(saved, /footer\d/)).toMatch(/<w:instrText[^>]*> ?PAGE/);
  expect(body).toContain('<w:pgMar w:top="1418" w:right="905" w:bottom="1418" w:left="1001" w:header="709"');
  expect(body.match(/<w:bidiVisual/g)).toHaveLength(4);
  // 660 px are 9900 twips, so `movedBack` leaves the table in the list an indent of at most 100.
  expect(body).not.toMatch(/<w:tblInd w:w="[2-9]\d\d/);
  expect(body).toMatch(/<w:pageBreakBefore|w:type="page"/);
  // In a right-to-left paragraph "left" is where its lines start.
  for (const text of ['تحية', 'listed', 'cell'])
    expect(paragraphOf(text)).toMatch(/<w:bidi w:val="1"\/>.*<w:jc w:val="left"/);
  expect(paragraphOf('All panels')).not.toContain('<w:bidi w:val="1"');
  // The paragraph also has `align="right"`; `opened` takes the style first.
  expect(paragraphOf('centred')).toContain('<w:jc w:val="center"');
  // 40 px are 30 pt or 600 twips. `spellOut` turns the right padding into a margin and then
  // mirrors it, as this paragraph starts at the right.
  expect(paragraphOf('indented')).toContain('<w:ind w:left="600"');
  expect(paragraphOf('السادة')).toContain('<w:b/><w:bCs/>');
  // The text's 10000 twips times 635 give the width in EMU; the height shrinks by the same factor
  // and stays a tenth of it.
  expect(body).toContain('<wp:extent cx="6350000" cy="635000"/>');
  const [narrow, wide] = [...body.matchAll(/<w:gridCol w:w="(\d+)"/g)].slice(-2).map(([, w]) => Number(w));
  // The tolerances are 50 twips for the sum and 0.05 for the share.
  expect([narrow + wide, narrow / (narrow + wide)]).toEqual([
    expect.closeTo(10_000, -2),
    expect.closeTo(0.25, 1),
  ]);
});

it('writes into files and PDFs what the view shows: nothing deleted, hidden or of its own', async (test) => {
  needConverter(test);
  const empty = { runs: [] };
  const zip = await JSZip.loadAsync(await docx({ rtl: false, header: empty, footer: empty, body: [] }));
  const run = (text: string, look = '') => `<w:r><w:rPr>${look}</w:rPr><w:t>${text}</w:t></w:r>`;
  // What a reader sees of a field stands between `separate` and `end`; an empty result shows
  // nothing.
  const field = (code: string, result: string) => `<w:r><w:fldChar w:fldCharType="begin"/></w:r>
    <w:r><w:instrText> ${code} </w:instrText></w:r><w:r><w:fldChar w:fldCharType="separate"/></w:r>${result}
    <w:r><w:fldChar w:fldCharType="end"/></w:r>`;
  // The deleted 900 and the hidden "margin" must vanish, while the date must stay 2019 and not
  // become today's.
  await change(zip, 'word/document.xml', (xml) =>
    xml.replace(
      '<w:sectPr',
      `<w:p>${field('LISTNUM', '')}${run('Valid')}${field('FORMTEXT', run('until', '<w:color w:val="FF0000"/>'))}
        ${field('DATE', run('2019'))}<w:del w:id="1" w:author="A"><w:r><w:delText>900</w:delText></w:r></w:del>
        ${run('margin', '<w:vanish/>')}</w:p>
        <w:p><w:r><w:pict><v:rect xmlns:v="urn:schemas-microsoft-com:vml" style="position:absolute;width:9pt;height:9pt"/></w:pict>
        <w:t>Yours</w:t><w:tab/><w:t>10 k</w:t><w:sym w:font="Symbol" w:char="F057"/></w:r></w:p>$&`,
    ),
  );
  const file = await zip.generateAsync({ type: 'uint8array' });
  const opened = await wordToHtml(file, 'docx');
  // As the real server's converter marks a field.
  const html = opened.html.replace('until', '\u0007\u0003<span style="color: #00f">until</span>\u0008');
  const saved = await htmlToFile({ ...opened, html }, 'docx');
  // A drawing goes with all its content, before the remaining tags are taken off one by one.
  const text = (await partsOf(saved, /word\/document\.xml$/)).replace(
    /<wp:anchor.*?<\/wp:anchor>|<[^>]*>/gs,
    '',
  );
  // The paragraphs touch because their tags are gone. The tab has become three em spaces, and the
  // sign a real letter.
  expect(text.trim()).toBe('Validuntil2019Yours\u2003\u2003\u200310 kΩ');

  const pdf = fileForOthers(test);
  // Starts from the DOCX again, not from the HTML, so `finalDocx` has to settle the text on its
  // own.
  writeFileSync(pdf, await convertFile(file, 'docx', 'pdf'));
  expect(execFileSync('pdftotext', [pdf, '-'], { encoding: 'utf8' }).trim()).toMatch(
    /^Valid\s*until\s*2019\s+Yours\s+10 k/,
  );
});

it('reads no local file and fetches nothing that a document names', async (test) => {
  needConverter(test);
  const secret = join(tmpdir(), `${crypto.randomUUID()}.png`);
  onTestFinished(() => rmSync(secret));
  writeFileSync(secret, png(30, 30));
  const asked: unknown[] = [];
  const server = createServer((request, response) => {
    asked.push(request.url);
    response.end(png(30, 30));
  });
  // Port 0 lets the system choose a free one, which `address()` knows only once the server
  // listens.
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  onTestFinished(() => void server.close());
  const outside = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const targets = [pathToFileURL(secret).href, `${outside}/picture.png`];

  const svg = `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="30" height="30">
    <image xlink:href="${targets[0]}" width="30" height="30"/></svg>`;
  const runs = targets.map(() => ({ png: png(1, 1), w: 30, h: 30, alt: '' }));
  const body = [{ runs: ['Still here', ...runs] }];
  const zip = await JSZip.loadAsync(
    await docx({ rtl: false, header: { runs: [] }, footer: { runs: [] }, body }),
  );
  await change(zip, 'word/document.xml', (xml) => xml.replaceAll('r:embed', 'r:link'));
  // The inserted quote ends `Target` early, and the quote already there closes `TargetMode`.
  // Picture numbers begin at 1, hence `n - 1`.
  await change(zip, 'word/_rels/document.xml.rels', (xml) =>
    xml.replace(/media\/image(\d)\.png/g, (_, n) => `${targets[n - 1]}" TargetMode="External`),
  );
  const opened = await wordToHtml(await zip.generateAsync({ type: 'uint8array' }), 'docx');
  expect(opened.html).toContain('Still');
  // A picture that was not read is left as the eight bytes with which every PNG begins.
  expect(opened.html).not.toMatch(/base64,[^"]{13}/);

  // `spellOut` drops the first two sources. The third has the form of an embedded picture and goes
  // on to the program, though it is an SVG that names the local file.
  const pictures = [...targets, `data:image/png;base64,${btoa(svg)}`]
    .map((target) => `<img src="${target}" width="30" height="30">`)
    .join('');
  const saved = await htmlToFile(
    { html: `<link rel="stylesheet" href="${outside}/style.css"><p>Still here${pictures}</p>` },
    'docx',
  );
  expect(await partsOf(saved, /word\/document\.xml$/)).toContain('Still here');
  expect((await JSZip.loadAsync(saved)).file(/media/)).toEqual([]);

  // `checked` lets RTF pass under the name `doc`, by its first characters.
  const rich = String.raw`{\rtf1 Still here{\field{\*\fldinst INCLUDEPICTURE "${targets[0]}" \\d}{\fldrslt }}}`;
  const converted = await convertFile(Buffer.from(rich), 'doc', 'docx');
  expect(await partsOf(converted, /word\/document\.xml$/)).toContain('Still here');
  expect((await JSZip.loadAsync(converted)).file(/media/)).toEqual([]);

  const hidden = String.raw`{\rtf1 Text{\pict\pngblip ${Buffer.from(svg).toString('hex')}}}`;
  // A refusal is as good as a PDF without the picture, so it counts as empty bytes.
  const drawn = await convertFile(Buffer.from(hidden), 'rtf', 'pdf').catch(() => new Uint8Array());
  expect(Buffer.from(drawn).includes('/Subtype/Image')).toBe(false);
  // Stands last to cover the requests of every conversion above.
  expect(asked).toEqual([]);
});

describe('refuses', () => {
  // Each row has a title, the page's address, both formats and the expected code. `it.for` hands
  // over the row whole and the test's context after it, which `needConverter` takes.
  it.for<[string, Record<string, string>, string, string, string]>([
    ['plain text under a document’s name', {}, 'docx', 'pdf', 'unconvertible'],
    ['a format that is on no list', {}, 'docx', '../x', 'bad_format'],
    ['a workbook as a document', {}, 'xlsx', 'docx', 'bad_format'],
    ['editing with the right to view', { role: 'technician' }, 'doc', 'html', 'forbidden'],
    ['a guest', { role: 'customer' }, 'doc', 'docx', 'forbidden'],
    [
      'viewing when the converter is off',
      { role: 'technician', converter: 'off' },
      'doc',
      'docx',
      'no_converter',
    ],
  ])('%s', async ([, address, from, to, code], test) => {
    // The other refusals come before any file is converted: `sourceOf` checks the right and then
    // the format, and `converting` checks whether the converter is on.
    if (code === 'unconvertible') needConverter(test);
    const app = (await openRoom()).open('office', address);
    app.slots.file = new TextEncoder().encode('Just some words');
    expect(await app.call('convert', { from, to, name: 'a' })).toMatchObject({ ok: false, code });
  });
});
