// Writes a Word document from paragraphs, tables and a picture. Lengths are in twips.
import { type PackagePart, pack, RELATIONSHIPS, type Relationship, xml } from './package.ts';

/**
 * `run` tells the objects apart by the key they have, so a new kind needs a key that no other kind
 * uses.
 */
export type Run =
  | string
  | { bold: string }
  | { link: string; text: string }
  | { field: 'PAGE' }
  /** `w` and `h` in px. */
  | { png: Uint8Array; w: number; h: number; alt: string };

export interface Paragraph {
  /**
   * Written one after the other without a space between them, so the texts must bring their own.
   */
  runs: Run[];
  style?: 'Title' | 'Heading1' | 'Header' | 'Footer' | 'ListBullet' | 'TableText';
  align?: 'center' | 'end';
  /** Left to right in a right-to-left document. */
  ltr?: boolean;
}

export interface Table {
  /**
   * One width for each column. Their sum is the width of the table.
   */
  widths: number[];
  /** The first row is the head. In a row with fewer cells the first one spans the missing columns. */
  rows: Paragraph[][];
}

/**
 * A table is recognised by its `rows`, so a paragraph must not get a property of that name.
 */
export type Block = Paragraph | Table | 'page break';

export interface WordDocument {
  /**
   * Turns the section, the order of table columns and the paragraphs without `ltr`.
   */
  rtl: boolean;
  header: Paragraph;
  footer: Paragraph;
  body: Block[];
}

const NAMESPACES = `xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main" xmlns:r="${RELATIONSHIPS}"`;
const DRAWING = 'http://schemas.openxmlformats.org/drawingml/2006';
/**
 * An inch is 914400 EMU and 96 px, which makes 9525 for a pixel.
 */
const EMU_PER_PX = 9525;
const BLUE = '1F4E79';

/** What the body gathers while it is written. */
interface Writing {
  rtl: boolean;
  /**
   * The position decides the id, so entries may be added but not removed or reordered.
   */
  related: Relationship[];
  pictures: PackagePart[];
}

/**
 * The first id is rId1. A target that is used twice gets two entries, each with its own id.
 */
function relate({ related }: Writing, type: string, target: string): string {
  const id = `rId${related.length + 1}`;
  related.push({ id, type, target });
  return id;
}

/** As a word processor does, Arabic stretches and Latin ones go into runs of their own. */
function textRuns(text: string, look = ''): string {
  // The group in the pattern makes `split` keep the Latin stretches. One starts at a letter, may
  // run on through spaces, digits and signs, and ends at a letter or digit: "Offer 12." gives
  // "Offer 12" and ".". The filter drops the empty pieces that arise when a stretch touches the
  // start or end.
  return text
    .split(/([A-Za-z](?:[ -~]*[A-Za-z\d])?)/)
    .filter(Boolean)
    .map((piece) => {
      // The whole text is tested for Arabic, not the piece, so the digits and signs between Arabic
      // words are marked too. A text without Arabic gets no mark at all.
      const rtl = /\p{Script=Arabic}/u.test(text) && !/^[A-Za-z]/.test(piece) ? '<w:rtl/>' : '';
      // A piece may begin or end with a space. Without `preserve` that space would be dropped and
      // the words would run together.
      return `<w:r><w:rPr>${look}${rtl}</w:rPr><w:t xml:space="preserve">${xml(piece)}</w:t></w:r>`;
    })
    .join('');
}

function picture({ png, w, h, alt }: Extract<Run, { png: unknown }>, writing: Writing): string {
  // The count gives both the file name and the drawing's id, so each picture has its own. It must
  // be read before the push.
  const n = writing.pictures.length + 1;
  writing.pictures.push({ path: `word/media/image${n}.png`, content: png });
  // The target is relative to the `word` folder, while the part above needs its full path.
  const id = relate(writing, 'image', `media/image${n}.png`);
  // Used for the frame and again for the shape inside it, so that the picture is not stretched.
  // 200 px gives 1905000. Whole pixels are needed, as the format wants whole numbers.
  const size = `cx="${w * EMU_PER_PX}" cy="${h * EMU_PER_PX}"`;
  return `<w:r><w:drawing><wp:inline xmlns:wp="${DRAWING}/wordprocessingDrawing"><wp:extent ${size}/>
<wp:docPr id="${n}" name="Picture ${n}" descr="${xml(alt)}"/><a:graphic xmlns:a="${DRAWING}/main">
<a:graphicData uri="${DRAWING}/picture"><pic:pic xmlns:pic="${DRAWING}/picture">
<pic:nvPicPr><pic:cNvPr id="${n}" name="image${n}.png"/><pic:cNvPicPr/></pic:nvPicPr>
<pic:blipFill><a:blip r:embed="${id}"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill>
<pic:spPr><a:xfrm><a:off x="0" y="0"/><a:ext ${size}/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></pic:spPr>
</pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;
}

function run(one: Run, writing: Writing): string {
  if (typeof one === 'string') return textRuns(one);
  if ('bold' in one) return textRuns(one.bold, '<w:b/><w:bCs/>');
  if ('png' in one) return picture(one, writing);
  if ('link' in one) {
    const text = textRuns(one.text, '<w:color w:val="0563C1"/><w:u w:val="single"/>');
    return `<w:hyperlink r:id="${relate(writing, 'hyperlink', one.link)}">${text}</w:hyperlink>`;
  }
  // What is left is a field: begin, instruction, separator, last known result and end, each in a
  // run of its own. The "1" is a placeholder until the word processor works out the page number.
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  return `${mark('begin')}<w:r><w:instrText>${one.field}</w:instrText></w:r>${mark('separate')}${textRuns('1')}${mark('end')}`;
}

function paragraph({ runs, style, align, ltr }: Paragraph, writing: Writing): string {
  // The schema fixes this order: style, then direction, then alignment. Parts that do not apply
  // are false or undefined and are filtered out below.
  const look = [
    style && `<w:pStyle w:val="${style}"/>`,
    writing.rtl && !ltr && '<w:bidi/>',
    // In a right-to-left paragraph "right" means the end too.
    align && `<w:jc w:val="${align === 'end' ? 'right' : align}"/>`,
  ];
  return `<w:p><w:pPr>${look.filter(Boolean).join('')}</w:pPr>${runs.map((one) => run(one, writing)).join('')}</w:p>`;
}

const sum = (numbers: number[]) => numbers.reduce((all, one) => all + one, 0);

function table({ widths, rows }: Table, writing: Writing): string {
  const borders = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'].map(
    (side) => `<w:${side} w:val="single" w:sz="4" w:space="0" w:color="8EA9C1"/>`,
  );
  const row = (cells: Paragraph[], r: number) => {
    // With 4 columns and 2 cells the first cell spans 4 - 2 + 1 = 3. It takes the sum of the first
    // three widths, and the second cell takes widths[1 + 3 - 1], the last. In a full row the span
    // is 1 and each cell has its own column. A row must not have more cells than there are widths.
    const span = widths.length - cells.length + 1;
    const written = cells.map((cell, c) => {
      const look = [
        `<w:tcW w:w="${c ? widths[c + span - 1] : sum(widths.slice(0, span))}" w:type="dxa"/>`,
        c === 0 && span > 1 && `<w:gridSpan w:val="${span}"/>`,
        r === 0 && '<w:shd w:val="clear" w:color="auto" w:fill="DEEAF6"/>',
      ];
      // The cell is spread after the default style, so a style of its own wins.
      return `<w:tc><w:tcPr>${look.filter(Boolean).join('')}</w:tcPr>${paragraph({ style: 'TableText', ...cell }, writing)}</w:tc>`;
    });
    return `<w:tr>${written.join('')}</w:tr>`;
  };
  // The fixed layout keeps the given widths whatever the cells hold. `bidiVisual` puts the first
  // column on the right.
  return `<w:tbl><w:tblPr>${writing.rtl ? '<w:bidiVisual/>' : ''}<w:tblW w:w="${sum(widths)}" w:type="dxa"/>
<w:tblBorders>${borders.join('')}</w:tblBorders><w:tblLayout w:type="fixed"/>
<w:tblCellMar><w:left w:w="108" w:type="dxa"/><w:right w:w="108" w:type="dxa"/></w:tblCellMar></w:tblPr>
<w:tblGrid>${widths.map((w) => `<w:gridCol w:w="${w}"/>`).join('')}</w:tblGrid>${rows.map(row).join('')}</w:tbl>`;
}

function block(one: Block, writing: Writing): string {
  // A break has to sit in a run, so it gets a paragraph of its own.
  if (one === 'page break') return '<w:p><w:r><w:br w:type="page"/></w:r></w:p>';
  return 'rows' in one ? table(one, writing) : paragraph(one, writing);
}

function styles(): string {
  // The format counts in half points, so 11 pt is written as 22. `szCs` repeats it for Arabic,
  // which does not follow `sz`; `bCs` does the same for bold.
  const size = (pt: number) => `<w:sz w:val="${pt * 2}"/><w:szCs w:val="${pt * 2}"/>`;
  const strong = `<w:b/><w:bCs/><w:color w:val="${BLUE}"/>`;
  const grey = `<w:color w:val="595959"/>${size(9)}`;
  // The ids must match the names in `Paragraph.style`, since `paragraph` writes those unchanged.
  const style = (id: string, name: string, ofParagraph: string, ofText = '') =>
    `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${name}"/><w:basedOn w:val="Normal"/><w:pPr>${ofParagraph}</w:pPr><w:rPr>${ofText}</w:rPr></w:style>`;
  return `<w:styles ${NAMESPACES}><w:docDefaults><w:rPrDefault><w:rPr>
<w:rFonts w:ascii="Arial" w:hAnsi="Arial" w:cs="Arial"/>${size(11)}<w:lang w:val="en-GB" w:bidi="ar-SA"/></w:rPr></w:rPrDefault>
<w:pPrDefault><w:pPr><w:spacing w:after="120" w:line="276" w:lineRule="auto"/></w:pPr></w:pPrDefault></w:docDefaults>
<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/></w:style>
${style('Title', 'Title', '<w:spacing w:after="240"/>', strong + size(20))}
${style('Heading1', 'heading 1', '<w:keepNext/><w:spacing w:before="280"/><w:outlineLvl w:val="0"/>', strong + size(14))}
${style('Header', 'header', `<w:pBdr><w:bottom w:val="single" w:sz="8" w:space="4" w:color="${BLUE}"/></w:pBdr>`, grey)}
${style('Footer', 'footer', '', grey)}
${style('ListBullet', 'List Bullet', '<w:numPr><w:numId w:val="1"/></w:numPr><w:spacing w:after="60"/>')}
${style('TableText', 'Table Text', '<w:spacing w:before="40" w:after="40"/>', size(10))}</w:styles>`;
}

/**
 * The links form a chain: the ListBullet style names number 1, and that names the abstract list 0,
 * which holds the bullet and the indent. Changing one id breaks the bullets.
 */
const NUMBERING = `<w:numbering ${NAMESPACES}><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/>
<w:numFmt w:val="bullet"/><w:pStyle w:val="ListBullet"/><w:lvlText w:val="•"/><w:lvlJc w:val="left"/>
<w:pPr><w:ind w:left="567" w:hanging="283"/></w:pPr></w:lvl></w:abstractNum>
<w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;

/** A4 upright, with margins of 25 mm. */
export function docx({ rtl, header, footer, body }: WordDocument): Promise<Uint8Array> {
  // One object for the whole document. It is filled while the paragraphs are written and read when
  // the package is put together.
  const writing: Writing = { rtl, related: [], pictures: [] };
  // Each key serves three times: as the relationship type, as the file name and as the end of the
  // content type.
  const others = {
    header: `<w:hdr ${NAMESPACES}>${paragraph({ style: 'Header', ...header }, writing)}</w:hdr>`,
    footer: `<w:ftr ${NAMESPACES}>${paragraph({ style: 'Footer', ...footer }, writing)}</w:ftr>`,
    styles: styles(),
    numbering: NUMBERING,
  };
  // Keys come in the order they were written, so header and footer must stay first for their ids
  // to land in the right names. Styles and numbering are related as well, though the text does not
  // mention their ids.
  const [headerId, footerId] = Object.keys(others).map((name) => relate(writing, name, `${name}.xml`));
  // Writing the body adds its links and pictures to `writing`, so this must come before the call
  // of `pack`, which spreads the pictures.
  const content = `<w:document ${NAMESPACES}><w:body>${body.map((one) => block(one, writing)).join('')}<w:sectPr>
<w:headerReference w:type="default" r:id="${headerId}"/><w:footerReference w:type="default" r:id="${footerId}"/>
<w:pgSz w:w="11906" w:h="16838"/><w:pgMar w:top="1418" w:right="1418" w:bottom="1418" w:left="1418" w:header="709" w:footer="709" w:gutter="0"/>
${rtl ? '<w:bidi/>' : ''}</w:sectPr></w:body></w:document>`;
  return pack([
    { path: 'word/document.xml', type: 'wordprocessingml.document.main', content, related: writing.related },
    ...Object.entries(others).map(([name, text]) => ({
      path: `word/${name}.xml`,
      type: `wordprocessingml.${name}`,
      content: text,
    })),
    ...writing.pictures,
  ]);
}
