// Copying a text to the clipboard.
import { copyByField } from '../../kit/clipboard.ts';
import { t } from './texts.ts';
import { toast } from './toast.ts';

/** Puts the text on the clipboard and says so. */
export async function copyText(text: string): Promise<void> {
  const copied = await navigator.clipboard?.writeText(text).then(
    () => true,
    () => false,
  );
  if (copied || copyByField(text)) toast(t('Copied'), 'ok');
}
