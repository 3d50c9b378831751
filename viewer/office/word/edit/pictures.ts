// Pictures from the phone. They go into the document itself: no converter can read an address of the app.

import { bytesToB64 } from '../../../kit/base64.ts';
import { call } from '../../base/app.ts';
import { toast } from '../../base/page.ts';
import { errOf, t } from '../../base/texts.ts';

const UNREADABLE = 'The picture could not be read.';

async function dataUrl(address: string): Promise<string> {
  if (address.startsWith('data:')) return address;
  const reply = await fetch(address, { cache: 'no-store' });
  if (!reply.ok) throw new Error(`status ${reply.status}`);
  const picture = await reply.blob();
  const type = picture.type.startsWith('image/') ? picture.type : 'image/png';
  return `data:${type};base64,${bytesToB64(new Uint8Array(await picture.arrayBuffer()))}`;
}

/** Lets the person choose a picture, and fills the picture dialog with it. */
export async function pickPicture(fill: (address: string, fields: { alt: string }) => void): Promise<void> {
  const answer = await call('pick_image', {});
  if (!answer.ok) return toast(errOf(answer, UNREADABLE), 'err');
  if (!answer.url) return;
  const address = await dataUrl(answer.url).catch(() => '');
  if (address) fill(address, { alt: answer.name ?? '' });
  else toast(t(UNREADABLE), 'err');
}
