// The server's converter as the screen asks for it: what it can do, files in other formats, and the PDF preview.
//
// A page's address can ask: `converter=off` for a server without one, `converter=fails` for one that refuses every file.
import type { OfficeActions } from '../../../viewer/office/actions.ts';
import { type Context, type Refusal, refuse, type Service } from '../types.ts';
import { canConvert, convertFile, htmlToFile, wordToHtml } from './converter/formats.ts';
import { hasConverter, Unconvertible } from './converter/program.ts';
import { savedFile } from './opened-file.ts';
import { hold } from './store.ts';

const MAX_MB = 40;

const isOn = ({ query }: Context) => query.get('converter') !== 'off' && hasConverter();

/** The result of work that needs the converter, or the refusal when it is missing or cannot read a file. */
export async function converting<Answer>(
  ctx: Context,
  work: () => Promise<Answer>,
): Promise<Answer | Refusal> {
  if (!isOn(ctx))
    return refuse(
      'no_converter',
      'The document converter on the server is not available right now.',
      'محوّل المستندات في الخادم غير متاح الآن.',
      503,
    );
  try {
    if (ctx.query.get('converter') !== 'fails') return await work();
  } catch (failure) {
    if (!(failure instanceof Unconvertible)) throw failure;
  }
  return refuse(
    'unconvertible',
    'The converter could not read this file. It may be damaged, too large or protected by a password.',
    'تعذّر على المحوّل قراءة هذا الملف. قد يكون تالفاً أو كبيراً جداً أو محمياً بكلمة مرور.',
    422,
  );
}

/** Opens the app's PDF viewer on top of the screen. */
export function showPdf(ctx: Context, name: string, pdf: Uint8Array): void {
  const query = {
    url: hold(ctx, pdf, 'application/pdf'),
    name: name.replace(/(\.[a-z]\w{1,3})?$/i, '.pdf').slice(-200),
  };
  void ctx.device.openScreen({ screen: 'pdf', query });
}

type Ask = OfficeActions['convert']['ask'];

/** What the right to view is enough for: an old format into the one that the screen draws. */
const isForViewing = ({ from, to }: Ask) => /^(doc|odt|rtf) docx$|^(xls|ods|csv) xlsx$/.test(`${from} ${to}`);

/** The bytes to convert: those that came with the call, else the file that the app holds. */
function sourceOf(ask: Ask, ctx: Context): Uint8Array | Refusal {
  if (!ctx.person.can(isForViewing(ask) ? 'view-documents' : 'edit-documents'))
    return refuse(
      'forbidden',
      'You may not have documents converted.',
      'ليست لديك صلاحية تحويل المستندات.',
      403,
    );
  if (!canConvert(ask.from, ask.to))
    return refuse(
      'bad_format',
      'The converter cannot make this format of this file.',
      'لا يستطيع المحوّل تحويل هذا الملف إلى هذه الصيغة.',
      400,
    );
  const slot = ask.from === 'html' ? 'html' : 'file';
  const bytes = (slot === 'file' && !ctx.brought(slot) && savedFile(ctx)?.bytes) || ctx.bytes(slot);
  if (bytes.length <= MAX_MB * 1e6) return bytes;
  return refuse(
    'too_large',
    `The file is larger than ${MAX_MB} MB.`,
    `حجم الملف أكبر من ${MAX_MB} ميغابايت.`,
    413,
  );
}

const fileOf = (ask: Ask, bytes: Uint8Array) =>
  ask.from === 'html'
    ? htmlToFile({ ...ask, html: new TextDecoder().decode(bytes) }, ask.to)
    : convertFile(bytes, ask.from, ask.to, !!ask.fit);

export const actions: Service<Pick<OfficeActions, 'caps' | 'convert' | 'pdf'>> = {
  caps: (_, ctx) => ({ convert: isOn(ctx), max_mb: MAX_MB }),

  convert(ask, ctx) {
    const source = sourceOf(ask, ctx);
    if ('code' in source) return source;
    return converting(ctx, async () =>
      ask.to === 'html' ? wordToHtml(source, ask.from) : { url: hold(ctx, await fileOf(ask, source)) },
    );
  },

  pdf(asked, ctx) {
    const ask = { ...asked, to: 'pdf' };
    const source = sourceOf(ask, ctx);
    if ('code' in source) return source;
    return converting(ctx, async () => {
      showPdf(ctx, ask.name, await fileOf(ask, source));
      return {};
    });
  },
};
