// What the rich-text editor is asked for: its menus, tool bar and features, and the markup that it must keep.
import type { RawEditorOptions } from 'hugerte';
import { OED } from '../../base/components.ts';
import { S } from '../../state.ts';
import { isArabic, isDark } from './frame.ts';
import { pickPicture } from './pictures.ts';
import { ZONE_ITEMS } from './zones.ts';

/** The font menu: each name with the families that stand in for it. */
export type FontMenu = Record<string, string>;

const FONTS: FontMenu = {
  Calibri: 'Carlito,sans-serif',
  Arial: 'Helvetica,sans-serif',
  'Times New Roman': 'serif',
  Cambria: 'Caladea,serif',
  Tahoma: 'sans-serif',
  Verdana: 'sans-serif',
  'Segoe UI': 'sans-serif',
  'Courier New': 'monospace',
  Georgia: 'serif',
  'Simplified Arabic': 'serif',
  'Traditional Arabic': 'serif',
};

const TOOLBAR = [
  'undo redo',
  'blocks fontfamily fontsize',
  'bold italic underline strikethrough',
  'forecolor backcolor',
  'alignleft aligncenter alignright alignjustify',
  'ltr rtl',
  'bullist numlist outdent indent',
  'table image link charmap pagebreak',
  'removeformat searchreplace',
].join(' | ');

const INSERT = 'image link inserttable | charmap hr | pagebreak nonbreaking | insertdatetime';

const PLUGINS =
  'advlist autolink lists link image charmap searchreplace visualblocks code insertdatetime table wordcount pagebreak nonbreaking directionality quickbars';

/** A screen whose shorter side is under this is a phone's. */
const PHONE_PX = 600;

export function editorSettings(fonts = FONTS, zones = true): RawEditorOptions {
  return {
    selector: '#ed',
    base_url: new URL(OED.tiny, location.href).href.replace(/\/$/, ''),
    suffix: '.min',
    language: isArabic() ? 'ar' : 'en',
    directionality: S.dir,
    skin: isDark() ? 'oxide-dark' : 'oxide',
    content_css: 'default',
    promotion: false,
    branding: false,
    height: '100%',
    min_height: 0,
    resize: false,

    plugins: PLUGINS,
    menubar: 'edit view insert format table',
    menu: { insert: { title: 'Insert', items: zones ? `${INSERT} | ${ZONE_ITEMS}` : INSERT } },
    toolbar: TOOLBAR,
    toolbar_mode: Math.min(screen.width, screen.height) < PHONE_PX ? 'scrolling' : 'sliding',
    toolbar_sticky: false,
    mobile: { menubar: 'edit insert format table', toolbar_mode: 'scrolling' },
    quickbars_selection_toolbar: 'bold italic underline | forecolor backcolor | quicklink',
    quickbars_insert_toolbar: false,
    contextmenu: false,
    // It would lie over the cells being written; the Table menu has its commands.
    table_toolbar: '',
    font_family_formats: Object.entries(fonts)
      .map(([name, others]) => `${name}=${name},${others}`)
      .join(';'),
    font_size_formats: '8pt 9pt 10pt 11pt 12pt 14pt 16pt 18pt 20pt 24pt 28pt 36pt 48pt',

    custom_elements: '~sdfield',
    extended_valid_elements:
      'sdfield[type|subtype|format|sdval|sdnum],div[title|style|class|dir|align|lang|id]',
    invalid_elements: 'iframe,object,embed',
    pagebreak_separator: '<p style="page-break-before: always"></p>',
    pagebreak_split_block: true,
    table_default_styles: { 'border-collapse': 'collapse', width: '100%' },
    table_default_attributes: { border: '1' },
    convert_urls: false,
    entity_encoding: 'raw',
    browser_spellcheck: true,

    // The editor keeps pictures in its own store, out of every undo step, and writes them out as data URLs.
    automatic_uploads: false,
    paste_data_images: true,
    image_advtab: true,
    images_file_types: 'jpg,jpeg,png,gif,bmp,webp',
    file_picker_types: 'image',
    file_picker_callback: (fill) => void pickPicture(fill),
  };
}
