import { expect, test } from 'vitest';
import { settleForHtml } from '../../../../devapp/server/office/converter/package.ts';
import { bodyOf, docxOf, linesOf, paragraph, run } from '../../../../devapp/testing/word-xml.ts';
import { FORMATS } from './numbers.ts';

const GAP = '\u2003\u2003\u2003';
const TAB = '<w:r><w:tab/></w:r>';
const FLOATING = '<w:drawing><wp:anchor/></w:drawing>';

const STYLES = `<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:pPr><w:bidi/></w:pPr></w:style>
  <w:style w:type="paragraph" w:styleId="Latin"><w:pPr><w:bidi w:val="0"/></w:pPr></w:style>`;

test.each([
  [
    'words whole beside floating objects',
    `<w:r>${FLOATING}<w:t>Yours</w:t></w:r><w:r><mc:AlternateContent><mc:Choice>${FLOATING}</mc:Choice></mc:AlternateContent></w:r>` +
      '<w:r><w:pict><v:shape style="position:absolute"/></w:pict><w:drawing><wp:inline/></w:drawing><w:t>faithfully</w:t></w:r>',
    '\u2060Yours\u2060\u2060faithfully',
  ],
  ['columns apart', run('Busbar') + TAB + run('10'), `Busbar${GAP}10`],
  ['blanks', run('a   b ') + run(' c'), 'a\u00a0\u00a0 b\u00a0 c'],
  [
    'blanks beside pictures, and tabs behind the number of a note, from growing',
    `${run('a ')}<w:r><w:drawing><wp:inline/></w:drawing></w:r>${run(' b')}<w:r><w:footnoteRef/></w:r>${TAB}${run('c')}`,
    'a  bc',
  ],
  ['blanks but those around a text, which are none of it', '<w:r><w:t>  a  b  </w:t></w:r>', '  a\u00a0 b  '],
])('keeps %s', async (_, content, line) => {
  const look = '<w:pStyle w:val="Latin"/><w:tabs><w:tab w:val="left" w:pos="900"/></w:tabs>';
  const docx = docxOf(paragraph(content, look), STYLES);
  await settleForHtml(docx);
  expect(linesOf(await bodyOf(docx))).toEqual([line]);
  expect((await bodyOf(docx)).match(/<w:tab /g)).toHaveLength(1);
});

test('a paragraph that holds only a picture stays as it is', async () => {
  const docx = docxOf(paragraph(`<w:r>${FLOATING}</w:r>`));
  await settleForHtml(docx);
  expect(linesOf(await bodyOf(docx))).toEqual(['']);
});

test('columns of the other direction do not turn round', async () => {
  const row = run('MCCB') + TAB + run('4');
  const isLtr = '<w:bidi w:val="0"/>';
  const docx = docxOf(
    paragraph(row) + paragraph(row, isLtr) + paragraph(run('قاطع') + TAB + run('4'), isLtr),
    STYLES,
  );
  await settleForHtml(docx);
  expect(linesOf(await bodyOf(docx))).toEqual([`MCCB${GAP}\u200f4`, `MCCB${GAP}4`, `قاطع${GAP}\u200e4`]);

  const onRtlPage = docxOf(`${paragraph(row)}<w:sectPr><w:bidi/></w:sectPr>`);
  await settleForHtml(onRtlPage);
  expect(linesOf(await bodyOf(onRtlPage))).toEqual([`MCCB${GAP}\u200f4`]);
});

const level = (at: number, text: string, format = 'decimal', more = '') =>
  `<w:lvl w:ilvl="${at}"><w:start w:val="1"/><w:numFmt w:val="${format}"/>${more}<w:lvlText w:val="${text}"/>
    <w:pPr><w:ind w:left="${at}00" w:hanging="50"/></w:pPr></w:lvl>`;
const CLAUSES = [level(0, '%1.'), level(1, '%1.%2'), level(2, '(%3)', 'lowerLetter')];

/** List 1 and 2 are of this kind, and the second starts anew. */
const numbering = (levels: string[]) =>
  `<w:abstractNum w:abstractNumId="7">${levels.join('')}</w:abstractNum>
  <w:num w:numId="1"><w:abstractNumId w:val="7"/></w:num>
  <w:num w:numId="2"><w:abstractNumId w:val="7"/><w:lvlOverride w:ilvl="0"><w:startOverride w:val="1"/></w:lvlOverride></w:num>`;

// Each item is its level, after the number of its list where that is not the first. Those that stay in a list show nothing.
test.each<[string, string[], string, string]>([
  ['of several levels', CLAUSES, '0 1 1 2 2 0 1 2', '1. 1.1 1.2 (a) (b) 2. 2.1 (a)'],
  ['through lists of one kind, until one starts anew', CLAUSES, '0 0 2:0 2:1 2:0', '1. 2. 1. 1.1 2.'],
  ['below a level that was left out', CLAUSES, '1 1 0 1', '1.1 1.2 2. 2.1'],
  [
    'that run on, and others beside them',
    [level(0, 'Article %1'), level(1, '%2)', 'upperRoman', '<w:lvlRestart w:val="0"/>')],
    '0 1 0 1',
    'Article 1 I) Article 2 II)',
  ],
  ['in Arabic letters', [level(0, '%1-', 'arabicAbjad')], '0 0 0', 'أ- ب- ج-'],
  [
    'in legal form, beside bullets',
    [level(0, '%1', 'upperRoman'), level(1, '%1.%2', 'decimal', '<w:isLgl/>'), level(2, '•', 'bullet')],
    '0 0 1 2',
    'I II 2.1 ',
  ],
  ['that a list counts as well', [level(0, '%1.'), level(1, '%2.', 'lowerLetter')], '0 1 0', '  '],
  ['in a format that is not written', [level(0, '%1', 'chicago'), level(1, '%1.%2')], '0 1', ' '],
])('numbers %s', async (_, levels, items, numbers) => {
  const body = items.split(' ').map((item) => {
    const [at, list = 1] = item.split(':').reverse();
    return paragraph(run('|'), `<w:numPr><w:ilvl w:val="${at}"/><w:numId w:val="${list}"/></w:numPr>`);
  });
  const docx = docxOf(body.join(''), '', numbering(levels));
  await settleForHtml(docx);
  const shown = linesOf(await bodyOf(docx)).map((line) => line.replace(/\u2003?\|$/, ''));
  expect(shown.join(' ')).toBe(numbers);
});

test('a numbered style gives its clauses number and indent, which the paragraph may change', async () => {
  const styles = `<w:style w:type="paragraph" w:styleId="Clause"><w:pPr><w:numPr><w:numId w:val="1"/></w:numPr></w:pPr></w:style>
    <w:style w:type="paragraph" w:styleId="Sub"><w:basedOn w:val="Clause"/><w:pPr><w:ind w:left="640"/></w:pPr></w:style>`;
  const levels = [level(0, '%1.'), level(1, '%1.%2', 'decimal', '<w:pStyle w:val="Sub"/>')];
  const docx = docxOf(
    paragraph(run('a'), '<w:pStyle w:val="Clause"/><w:ind w:firstLine="9"/><w:jc w:val="both"/>') +
      paragraph(run('b'), '<w:pStyle w:val="Sub"/>') +
      paragraph(run('c'), '<w:pStyle w:val="Sub"/><w:numPr><w:numId w:val="0"/></w:numPr>'),
    styles,
    numbering(levels),
  );
  await settleForHtml(docx);
  const body = await bodyOf(docx);
  expect(linesOf(body)).toEqual(['1.\u2003a', '1.1\u2003b', 'c']);
  expect(body.match(/<w:ind [^>]*>/g)).toEqual([
    expect.stringMatching(/ w:left="000" w:firstLine="9"/),
    expect.stringMatching(/ w:left="640" w:hanging="50"/),
  ]);
  expect(body.match(/<w:numId w:val="0"/g)).toHaveLength(3);
});

test.each([
  ['lowerRoman', 1994, 'mcmxciv'],
  ['upperLetter', 28, 'BB'],
  ['arabicAlpha', 4, 'ث'],
  ['decimalZero', 7, '07'],
])('%s writes %i', (format, n, text) => {
  expect(FORMATS.get(format)!(n)).toBe(text);
});
