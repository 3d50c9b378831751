// Copying a text to the clipboard.
import { t } from './texts.ts';
import { toast } from './toast.ts';

/** Copies by way of a text box that nobody sees; false when the web view refuses. */
function legacyCopy(text: string): boolean {
  const box = document.createElement('textarea');
  box.value = text;
  box.readOnly = true;
  box.style.cssText = 'position:fixed;opacity:0';
  document.body.append(box);
  try {
    box.select();
    return document.execCommand('copy');
  } catch {
    return false;
  } finally {
    box.remove();
  }
}

/** Puts the text on the clipboard and says so. */
export async function copyText(text: string): Promise<void> {
  const copied = await navigator.clipboard?.writeText(text).then(
    () => true,
    () => false,
  );
  if (copied || legacyCopy(text)) toast(t('Copied'), 'ok');
}
