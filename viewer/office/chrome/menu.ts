// The File menu.
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { hasNoFile, pathText } from '../base/document.ts';
import { saveFmt } from '../base/formats.ts';
import { busyWhy, fmtWhy, folderWhy, saveWhy, WHY_FOLDER, WHY_WAIT } from '../base/reasons.ts';
import { menuItem, openSheet, sheetHead } from '../base/sheet.ts';
import { t } from '../base/texts.ts';
import { liveEntries } from '../live/menu.ts';
import { shareWhy } from '../live/share.ts';
import { C, S } from '../state.ts';

const formatWhy = (format: string) => busyWhy() || fmtWhy(format);

function saves(): TemplateResult {
  const inFolder = html`${menuItem('save', '💾', 'Save to the project folder', 'Replace the file in its folder with your changes', saveWhy())}
    ${menuItem('saveas', '📝', 'Save as a new name…', 'A copy in the same folder, under another name or type', busyWhy() || (C.canFolder ? '' : WHY_FOLDER))}`;
  return html`${S.src.kind === 'folder' ? inFolder : nothing}
    ${menuItem('tofolder', '📁', 'Save to a project folder…', 'Choose the project, the folder, the name and the type', folderWhy())}`;
}

function exports(e: string): TemplateResult {
  return html`${menuItem('share', '📤', 'Share', t('As .%e (WhatsApp, e-mail …)', { e }), formatWhy(e))}
    ${menuItem('sharepdf', '📤', 'Share as PDF', 'The document made into a PDF by the server', formatWhy('pdf'))}
    ${menuItem('phone', '📥', 'Save to phone', t('Downloads / Varo, as .%e', { e }), formatWhy(e))}
    ${menuItem('pdf', '🖨', 'Preview as PDF', 'See the pages as they will print — print or share them from there', formatWhy('pdf'))}`;
}

function editing(): TemplateResult | typeof nothing {
  if (S.mode !== 'edit') return nothing;
  if (S.kind === 'sheet') {
    const why = busyWhy() || (S.lsReady ? '' : WHY_WAIT);
    return menuItem(
      'xtools',
      '🧰',
      'Sheet tools',
      'Rows, columns, formats, merge, sort, filter, freeze',
      why,
    );
  }
  return S.ed
    ? menuItem('page', '📄', 'Page setup', 'Paper size, orientation and margins', busyWhy())
    : nothing;
}

const sharing = (): TemplateResult =>
  S.co
    ? liveEntries(S.co)
    : menuItem(
        'colive',
        '👥',
        'Share live',
        'Share this document live with colleagues — they write on it with you and you see their cursors',
        shareWhy(),
      );

function openWith(e: string): TemplateResult {
  const entry = (explanation: string, why?: string) =>
    menuItem('openwith', '↗', 'Open with another app', explanation, why);
  if (hasNoFile()) return entry(t('As .%e — the document as it is now', { e }), formatWhy(e));
  return entry(
    S.dirty
      ? 'The file as it was last saved — your unsaved changes are not in it'
      : 'Excel, Word, WPS … on this phone',
  );
}

export function openMenu(): void {
  const format = saveFmt();
  openSheet(
    () => html`${sheetHead(t('File'))}
      <div class="sb2">
        ${saves()}<hr>${exports(format)}${editing()}<hr>${sharing()}<hr>${openWith(format)}
        <p class="path"><b>${t('File location')}</b><bdi>${pathText()}</bdi></p>
      </div>`,
    'menu',
  );
}
