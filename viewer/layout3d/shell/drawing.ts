import { call } from './app.ts';
import { errText, t } from './texts.ts';
import { toast } from './toast.ts';

/** Opens the latest submittal at a page, counted from 1, with a wire number or a tag found and framed there. */
export async function openDrawing(page: number, find: string): Promise<void> {
  toast(t('Opening the drawing…'), 'ok');
  const answer = await call('wiring_pdf', { page, find });
  if (!answer.ok) toast(errText(answer, 'The drawing could not be opened.'), 'err');
}
