// Which marks are repeated as a button, to show over the form fields of their page.
import * as writer from '@cantoo/pdf-lib';
import { expect, test, vi } from 'vitest';
import { handMadePdf } from '../../../devapp/testing/hand-made-pdf.ts';
import type { PageView } from '../../marks/geometry.ts';
import type { TeamMark } from '../../marks/record.ts';
import { sbmkBurn } from './marked-pdf.ts';

// The real library stands in for the loader, so the file is written and read back by the same
// module without a browser.
vi.mock('../../kit/pdf-writer.ts', () => ({ loadPdfWriter: async () => writer }));
vi.mock('../base/texts.ts', () => ({ t: String }));
vi.mock('../marking/marks.ts', () => ({ toolName: String }));

/**
 * Its own inverse on a page 800 high: 50 becomes 750 and 750 becomes 50. One function therefore
 * serves both directions of the view.
 */
const flip = (x: number, y: number) => [x, 800 - y];
const view = {
  width: 600,
  height: 800,
  convertToPdfPoint: flip,
  convertToViewportPoint: flip,
} as unknown as PageView;

/**
 * The field lies at 100 to 200 both ways, so the right edge, at x 150, runs straight through it.
 */
const ACROSS = { tool: 'box', rect: [50, 50, 150, 250] };
/**
 * The edges stay 20 units outside the field; just the tinted inside covers it.
 */
const AROUND = { tool: 'box', rect: [80, 80, 220, 220] };
/**
 * The bounding box of this line holds the whole field, though no stroke touches it. A test on the
 * mark's rectangle would wrongly add a button.
 */
const LOOP = {
  ...AROUND,
  tool: 'ink',
  points: [
    [80, 80],
    [220, 80],
    [220, 220],
    [80, 220],
  ],
};

test.each([
  ['a box across a signature', ACROSS, '/FT /Sig', 1],
  ['a box across a signature that inherits its type', ACROSS, '/Parent << /FT /Sig >>', 1],
  ['a pin on a coloured field', { tool: 'pin', rect: [150, 150, 150, 150] }, '/MK << /BG [1] >>', 1],
  ['a box around a signature', AROUND, '/FT /Sig', 0],
  ['a line around a signature', LOOP, '/FT /Sig', 0],
  ['a box across a transparent field', ACROSS, '/FT /Tx /MK << /BG [] >>', 0],
  ['a box across a hidden field', ACROSS, '/FT /Sig /F 2', 0],
])('%s', async (_, shape, field, buttons) => {
  const file = handMadePdf({
    '1 0': '<< /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [4 0 R] >> >>',
    '2 0': '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '3 0': '<< /Type /Page /Parent 2 0 R /Annots [4 0 R] >>',
    '4 0': `<< /Subtype /Widget /Rect [100 100 200 200] ${field} >>`,
  });
  const mark = { id: 'a', page: 1, text: '', color: '', width: 2, ...shape } as unknown as TeamMark;
  const marked = await sbmkBurn(Buffer.from(file), [mark], new Map([['a', 1]]), new Map([[1, view]]), {
    author: 'Layla',
  });
  const { catalog } = await writer.PDFDocument.load(marked);
  // The file starts with one field, so a repeated mark makes it two.
  expect(catalog.getAcroForm()!.Fields()!.size()).toBe(1 + buttons);
});
