// The pages of a submittal as pictures with their words. They are drawn with @napi-rs/canvas, which ships its
// binary and is in node_modules already: the PDF library uses it too.
import type { PagePicture } from '../../viewer/workshop/record.ts';
import { POINTS, type SetPage } from '../sample/index.ts';
import { pagesOf, revisionOf } from './project.ts';
import { REVISIONS, submittalInUse } from './source-choice.ts';
import { type Context, type Refusal, type Room, refuse, type ServiceFile } from './types.ts';

/** The longer side of a normal picture, px. */
const LONG_SIDE = 2000;

function sizeOf({ drawing: { w, h } }: SetPage, hi: number): [w: number, h: number] {
  const px = (mm: number) => Math.round((mm * LONG_SIDE) / Math.max(w, h)) * (hi ? 2 : 1);
  return [px(w), px(h)];
}

/** None for a submittal that the workshop does not know. */
export function submittalPages(room: Room, aid: number): SetPage[] {
  const revision = REVISIONS[aid];
  return revision ? pagesOf(revisionOf(room, revision)) : [];
}

/** The answer to `page`, with the fields that `more` adds for one screen. Without `aid`: of the submittal in use. */
export function answerPage(
  { pp, hi, aid }: { pp: number; hi: 0 | 1; aid: number },
  ctx: Context,
  more: (page: SetPage, count: number) => Partial<PagePicture>,
): PagePicture | Refusal {
  const archiver_id = Number(aid) || submittalInUse(ctx.room);
  const pages = submittalPages(ctx.room, archiver_id);
  const page = pages[pp - 1];
  if (pages.length === 0)
    return refuse('no_pdf', 'This submittal has no PDF.', 'لا يوجد ملف PDF لمخططات الاعتماد هذه.', 404);
  if (!page)
    return refuse(
      'no_page',
      'The submittal has no such page.',
      'لا توجد هذه الصفحة في مخططات الاعتماد.',
      404,
    );
  const [w, h] = sizeOf(page, hi);
  const points = (mm: number) => Math.round(mm * POINTS * 100) / 100;
  return {
    url: ctx.address('page', `${archiver_id}-${pp}-${hi ? 1 : 0}`),
    w,
    h,
    words: page.words,
    archiver_id,
    pw: points(page.drawing.w),
    ph: points(page.drawing.h),
    ox: 0,
    oy: 0,
    rot: page.drawing.rotate,
    ...more(page, pages.length),
  };
}

/** Each page's normal and sharp picture, drawn when it is first asked for. */
const pictures = new WeakMap<SetPage, Promise<Uint8Array>[]>();

export async function pictureOf(page: SetPage, hi: number): Promise<Uint8Array> {
  const { pagePicture } = await import('../sample/drawings/picture.ts');
  const copies = pictures.get(page) ?? [];
  pictures.set(page, copies);
  return (copies[hi] ??= pagePicture(page.drawing, ...sizeOf(page, hi)));
}

export const files: ServiceFile['files'] = {
  async page(key, { room }) {
    const [aid, pp, hi] = key.split('-').map(Number);
    const page = submittalPages(room, aid)[pp - 1];
    return page ? { type: 'image/png', bytes: await pictureOf(page, hi ? 1 : 0) } : null;
  },
};
