// What the phone itself does for the screen: the picture picker, the share sheet, Downloads and other apps.
// A browser has one way for the last three: it downloads the file.
//
// A page's address can ask: `phone=refuses` for a phone that does none of them.
import type { OfficeActions } from '../../../viewer/office/actions.ts';
import { type Context, type Refusal, refuse, type Service } from '../types.ts';
import { savedFile } from './opened-file.ts';
import { extOf, hold } from './store.ts';

const PICTURES: Record<string, string | undefined> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  bmp: 'image/bmp',
  webp: 'image/webp',
};

const refuses = ({ query }: Context) => query.get('phone') === 'refuses';

async function handOver(name: string, ctx: Context): Promise<Refusal | null> {
  const bytes = ctx.brought('file') ? ctx.bytes('file') : savedFile(ctx)?.bytes;
  if (!bytes || refuses(ctx))
    return refuse('phone', 'The phone did not take the file.', 'لم يقبل الهاتف الملف.');
  await ctx.device.share({ url: hold(ctx, bytes), name });
  return null;
}

export const actions: Service<Pick<OfficeActions, 'pick_image' | 'share' | 'phone' | 'openwith'>> = {
  async pick_image(_, ctx) {
    const file = await ctx.device.pickFile({ accept: Object.values(PICTURES).join() });
    if (!file) return {};
    const type = PICTURES[extOf(file.name)];
    if (!type || refuses(ctx))
      return refuse(
        'phone',
        'This file is not a picture that can be used.',
        'هذا الملف ليس صورة صالحة للاستخدام.',
      );
    return { url: hold(ctx, file.bytes, type), name: file.name };
  },
  share: async ({ name }, ctx) => (await handOver(name, ctx)) ?? {},
  openwith: async ({ name }, ctx) => (await handOver(name, ctx)) ?? {},
  phone: async ({ name }, ctx) =>
    (await handOver(name, ctx)) ?? {
      message:
        ctx.query.get('lang') === 'ar'
          ? `حُفظ في التنزيلات: \u2068${name}\u2069`
          : `Saved in Downloads: \u2068${name}\u2069`,
    },
};
