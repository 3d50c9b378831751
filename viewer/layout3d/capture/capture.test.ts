import { expect, it } from 'vitest';
import { texts } from '../base/texts.ts';
import { capShift, frameOn } from './frame.ts';
import { capJpeg } from './jpeg.ts';
import { capCaption, capErr, pictureName } from './texts.ts';

it('lays the largest 4:3 frame between hint and bar, and turns around its middle', () => {
  const phone = frameOn(390, 700, 130);
  // Free are 370 px across and 512 px down (44 to 556). The width decides: 370 / (4/3) = 277.5,
  // and y = 44 + (512 - 277.5) / 2 = 161.25, both rounded.
  expect(phone).toMatchObject({ x: 10, y: 161, w: 370, h: 278 });
  // The stage's middle is at 350, the frame's at 161 + 139 = 300.
  expect(capShift(phone)).toBe(50);
  const low = frameOn(844, 380, 60);
  expect(low.y).toBe(8);
  expect(low.h).toBe(304);
  // A frame below the stage's middle gives no negative shift.
  expect(capShift({ ...phone, y: 500 })).toBe(0);
});

it('lowers the quality only as far as the size asks for', async () => {
  const sent = async (...sizes: number[]) => {
    const asked: number[] = [];
    const picture = await capJpeg(async (quality) => {
      // One size for each attempt; 0 stands for an encoder that yields nothing, which ends the
      // attempts at once.
      const size = sizes[asked.length];
      asked.push(quality);
      return size ? ({ size } as Blob) : null;
    });
    return [picture?.size, asked.at(-1)];
  };
  expect(await sent(1_000_000)).toEqual([1_000_000, 0.85]);
  expect(await sent(1_000_001, 900_000)).toEqual([900_000, 0.75]);
  expect(await sent(4e6, 3e6, 2e6, 1.5e6)).toEqual([1.5e6, 0.55]);
  expect(await sent(0)).toEqual([undefined, 0.85]);
});

it('names pictures and what they show', () => {
  const day = new Date(2026, 2, 5);
  expect(capCaption(' North Jetty ', 'MCC-1', day)).toBe('North Jetty · MCC-1 · 2026-03-05 · Varo 3D');
  expect(capCaption('', ' ', day)).toBe('2026-03-05 · Varo 3D');
  // A run of refused characters becomes one underscore, as with the closing bracket and line break
  // here.
  expect(pictureName('MCC 1/2: <left>\n')).toBe('MCC 1_2_ _left_ 3D.png');
  expect(pictureName('')).toBe('Panel 3D.png');
});

it('tells why a picture was refused, in words of the user’s language', () => {
  const refused = (answer = {}) => capErr({ ok: false, code: 'too_many', ...answer });
  expect(refused()).toBe('This price request already has the most pictures it can take.');
  expect(refused({ error: 'Twelve are enough.' })).toBe('Twelve are enough.');
  texts.speak('ar');
  expect(refused({ error: 'Twelve are enough.' })).toMatch(/^بلغ/);
  expect(refused({ error: 'Twelve are enough.', error_ar: 'تكفي 12 صورة.' })).toBe('تكفي 12 صورة.');
  // The language belongs to the shared texts object, so it is set back.
  texts.speak('en');
});
