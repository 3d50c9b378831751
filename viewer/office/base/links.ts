// Links in a document or workbook never navigate: a tap shows where they lead.
import { ltr } from '../../kit/texts.ts';
import { toast } from './page.ts';

export const isWebAddress = (address: string): boolean => /^(https?|mailto):/i.test(address.trim());

/** Shows a web or e-mail address in a toast; any other does nothing. */
export function showAddress(address: string): void {
  if (isWebAddress(address)) toast(ltr(address.trim()));
}
