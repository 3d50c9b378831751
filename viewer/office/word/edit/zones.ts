// The header, the footer and the page number, in the markup that the converter knows them by.
import type { Editor } from 'hugerte';
import { setDirty } from '../../base/document.ts';
import { t } from '../../base/texts.ts';
import { S } from '../../state.ts';

const PAGE_NUMBER = '<sdfield type="PAGE" subtype="RANDOM" format="PAGE">1</sdfield>';

/** The names of the menu items that `addZoneItems` makes. */
export const ZONE_ITEMS = 'oedheader oedfooter oedpagenumber';

function addZone(editor: Editor, which: 'header' | 'footer'): HTMLElement {
  const zone = editor.dom.create(
    'div',
    { title: which },
    `<p>${which === 'footer' ? PAGE_NUMBER : '&nbsp;'}</p>`,
  );
  editor.undoManager.transact(() => editor.getBody()[which === 'header' ? 'prepend' : 'append'](zone));
  setDirty(true);
  return zone;
}

/** Puts the caret at the start of the zone, which is made when the document has none. */
export function headFoot(which: 'header' | 'footer'): void {
  const editor = S.ed;
  if (!editor) return;
  const zone = editor.getBody().querySelector<HTMLElement>(`div[title="${which}"]`) ?? addZone(editor, which);
  editor.focus();
  editor.selection.setCursorLocation(zone.querySelector('p') ?? zone, 0);
  zone.scrollIntoView({ block: 'nearest' });
}

export function addZoneItems(editor: Editor): void {
  const { addMenuItem } = editor.ui.registry;
  addMenuItem('oedheader', { text: t('Header'), onAction: () => headFoot('header') });
  addMenuItem('oedfooter', { text: t('Footer'), onAction: () => headFoot('footer') });
  addMenuItem('oedpagenumber', {
    text: t('Page number'),
    onAction: () => editor.insertContent(`${PAGE_NUMBER}&nbsp;`),
  });
}
