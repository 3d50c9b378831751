/*
 * Runs `renderPDF` without a browser on the real writer, and judges it by the calls that reach the
 * writer's pages or by loading the file again. Most cases send a few primitives through `calls`,
 * whose spy lets each call through, so the writer must also accept what it gets. Expected places
 * are given in millimetres from the top left and turned by `at` into points from the lower edge.
 * Pages get no picture unless a test passes its own `raster`.
 */
import { readFileSync } from 'node:fs';
import * as writer from '@cantoo/pdf-lib';
import { afterEach, describe, expect, it, vi } from 'vitest';
import type { Primitive } from '../base/primitive.ts';
import { pageNeedsRaster, renderPDF } from './pdf.ts';

const K = 72 / 25.4;
const LOGO = readFileSync('viewer/pdraw/varo-logo-drawing.jpg');

const sheet = (...prims: Primitive[]) => ({ w: 420, h: 297, prims });
/**
 * Sizes are in millimetres too, so 10 / K gives a text of 10 points.
 */
const text = (v: string, style = {}): Primitive => ({ t: 'text', x: 100, y: 50, s: 10 / K, v, ...style });
const near = (value: number) => expect.closeTo(value, 2);
/**
 * For example, (100, 50) becomes 283.46 and (297 − 50) × K = 700.16.
 */
const at = (x: number, y: number) => ({ x: near(x * K), y: near((297 - y) * K) });

// The spies sit on prototypes that all tests share, and would go on collecting calls.
afterEach(() => vi.restoreAllMocks());

/** The arguments of each call that the real writer got for these primitives. */
async function calls(
  name: `draw${'Text' | 'Rectangle' | 'Ellipse' | 'SvgPath' | 'Image'}`,
  ...prims: Primitive[]
) {
  const spy = vi.spyOn(writer.PDFPage.prototype, name);
  await renderPDF([sheet(...prims)], writer);
  return spy.mock.calls;
}

describe('the PDF', () => {
  it('has an A3 page for each sheet, and its title', async () => {
    const bytes = await renderPDF([sheet(), sheet()], writer, { title: 'لوحة \ud83d — panel drawing' });
    // Loading would otherwise write the library's own producer over the one that is checked below.
    const pdf = await writer.PDFDocument.load(bytes, { updateMetadata: false });
    expect(pdf.getPages().map((page) => page.getSize())).toEqual(
      Array(2).fill({ width: near(1190.55), height: near(841.89) }),
    );
    expect(pdf.getTitle()).toBe('لوحة \ufffd — panel drawing');
    expect(pdf.getProducer()).toMatch(/^Varo Orvel Bridge \S/);
  });

  it.each([
    ['— × … € é', false, '— × … € é'],
    ['Q0  MCCB ', false, 'Q0 MCCB'],
    ['a\tb', true, 'a?b'],
    ['Q1 قاطع', true, 'Q1 ????'],
    ['😀\ud83d', true, '??'],
  ])('writes %j', async (value, needsRaster, written) => {
    // `calls` passes no `raster`, so even a text that needs a picture reaches `drawText`, with one
    // question mark for each character, whole emoji or lone half.
    expect(pageNeedsRaster(sheet(text(value)))).toBe(needsRaster);
    expect(await calls('drawText', text(value))).toMatchObject([[written, {}]]);
  });

  // "00" is 11.12 points wide at 10 points.
  it.each([
    [{ anchor: 'end' }, -11.12, 0, 0],
    [{ anchor: 'middle', rot: -90 }, 0, -5.56, 90],
    [{ anchor: 'end', rot: 30 }, -9.63, 5.56, -30],
  ])('starts a text of %j before its anchor', async (style, dx, dy, angle) => {
    // `dx` and `dy` are points with y upwards, hence the minus. At 30 degrees the start lies 11.12
    // × cos 30° = 9.63 to the left and 5.56 higher.
    const start = at(100 + dx / K, 50 - dy / K);
    expect(await calls('drawText', text('00', style))).toMatchObject([
      ['00', { ...start, rotate: { angle } }],
    ]);
  });

  it('fades ghosts and fills, passes over flat boxes, and takes no colour for one that it cannot read', async () => {
    const box = { t: 'rect', x: 10, y: 20, w: 30, h: 40 } as const;
    const boxes: Primitive[] = [
      { ...box, ghost: 1, f: '#f00', fo: 0.5, lw: 1, dash: 2 },
      { ...box, w: 0 },
      { ...box, c: 'red', f: '#12', lw: 0 },
    ];
    // Three boxes give two calls. The ghost's 0.55 times the fill's 0.5 is 0.275, and the box is
    // placed by its lower edge, at 20 + 40 = 60 mm. A width of 0 is raised to 0.1 points.
    expect(await calls('drawRectangle', ...boxes)).toMatchObject([
      [
        {
          ...at(10, 60),
          color: writer.rgb(1, 0, 0),
          opacity: 0.275,
          borderOpacity: 0.55,
          borderDashArray: [K, 2.5 * K],
        },
      ],
      [{ borderColor: writer.rgb(0, 0, 0), color: undefined, borderWidth: 0.1 }],
    ]);
  });

  it('turns ellipses by swapping their radii, or else as a path, and fills only closed paths', async () => {
    const ellipse = (rot: number): Primitive => ({ t: 'ellipse', cx: 0, cy: 0, rx: 20 / K, ry: 10 / K, rot });
    // −90 is an odd number of quarter turns and swaps the radii; 180 is an even one and leaves
    // them.
    expect(await calls('drawEllipse', ellipse(-90), ellipse(180))).toMatchObject([
      [{ xScale: near(10), yScale: near(20) }],
      [{ xScale: near(20), yScale: near(10) }],
    ]);
    const open: Primitive = {
      t: 'poly',
      pts: [
        [0, 0],
        [25.4, 0],
      ],
      f: '#000',
    };
    // The outline has 72 points, one M and 71 L. The first, 20 points to the right, turns by 45
    // degrees to (14.14, 14.14). Paths count downwards from the top edge.
    expect(await calls('drawSvgPath', ellipse(45), open)).toMatchObject([
      [expect.stringMatching(/^M14.14 14.14( L\S+ \S+){71} Z$/), at(0, 0)],
      ['M0 0 L72 0', { color: undefined }],
    ]);
  });

  it('embeds a picture once, centres it in its box, and leaves out what is no picture', async () => {
    const embedded = vi.spyOn(writer.PDFDocument.prototype, 'embedJpg');
    const logo = `data:image/JPEG;base64,${LOGO.toString('base64')}`;
    // The capitals in the logo's type must not matter. The other three end without a picture, and
    // do not stop the file.
    const hrefs = [
      logo,
      'https://example.com/a.png',
      'data:image/png;base64,AAAA',
      'data:image/png;base64,%',
      logo,
    ];
    const drawn = await calls(
      'drawImage',
      ...hrefs.map((href): Primitive => ({ t: 'image', x: 0, y: 0, w: 33.6, h: 40.1, href })),
    );
    // The logo fills the width and is 32.1 mm high, which leaves 4 mm above and below: its lower
    // edge is at 36.1.
    expect(drawn.map(([, box]) => box)).toEqual(
      Array(2).fill({ ...at(0, 36.1), width: near(33.6 * K), height: near(32.1 * K) }),
    );
    expect(embedded).toHaveBeenCalledOnce();
  });

  it('is not made when a page’s picture fails', async () => {
    // The Arabic text makes the page ask for this picture.
    const raster = () => Promise.reject(new Error('svg_raster_failed'));
    await expect(renderPDF([sheet(text('قاطع'))], writer, { raster })).rejects.toThrow('svg_raster_failed');
  });
});
