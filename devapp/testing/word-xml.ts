// Word documents for tests of what their XML says. The markup is given as it stands in the file.
import JSZip from 'jszip';

const SPACE = 'xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"';

export const run = (text: string, look = '') =>
  `<w:r><w:rPr>${look}</w:rPr><w:t xml:space="preserve">${text}</w:t></w:r>`;

export const paragraph = (content: string, look = '') => `<w:p><w:pPr>${look}</w:pPr>${content}</w:p>`;

export const style = (id: string, look: string, more = '') =>
  `<w:style w:type="paragraph" w:styleId="${id}">${more}<w:rPr>${look}</w:rPr></w:style>`;

export const docxOf = (body: string, styles = '', numbering = ''): JSZip =>
  new JSZip()
    .file('word/styles.xml', `<w:styles ${SPACE}>${styles}</w:styles>`)
    .file('word/stylesWithEffects.xml', `<w:styles ${SPACE}/>`)
    .file('word/numbering.xml', `<w:numbering ${SPACE}>${numbering}</w:numbering>`)
    .file('word/document.xml', `<w:document ${SPACE}><w:body>${body}</w:body></w:document>`);

export const bodyOf = (docx: JSZip): Promise<string> => docx.file('word/document.xml')!.async('string');

/** The text of a body, a line for each paragraph, with the codes of the fields that stay. */
export const linesOf = (body: string): string[] =>
  body
    .split('</w:p>')
    .slice(0, -1)
    .map((one) => one.replace(/<[^>]*>/g, ''));
