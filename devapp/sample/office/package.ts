// The ZIP package that Word documents and workbooks share: parts, their types and their relationships.
import JSZip from 'jszip';

/** Text for XML: escaped, and without the characters that XML cannot hold. */
export const xml = (text: string | number): string =>
  String(text)
    .replace(/[^\P{Cc}\n\t]|\p{Cs}/gu, ' ')
    .replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

export const RELATIONSHIPS = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

export interface Relationship {
  id: string;
  /** The last word of its type: "styles", "image", "hyperlink" … */
  type: string;
  target: string;
}

export interface PackagePart {
  path: string;
  /** The content type's own words, such as "wordprocessingml.styles"; without it the extension decides. */
  type?: string;
  content: string | Uint8Array;
  related?: Relationship[];
}

const EXTENSIONS = {
  rels: 'application/vnd.openxmlformats-package.relationships+xml',
  xml: 'application/xml',
  png: 'image/png',
  vml: 'application/vnd.openxmlformats-officedocument.vmlDrawing',
};

function relationships(related: Relationship[]): string {
  const rows = related.map(({ id, type, target }) => {
    const mode = /^\w+:/.test(target) ? ' TargetMode="External"' : '';
    return `<Relationship Id="${id}" Type="${RELATIONSHIPS}/${type}" Target="${xml(target)}"${mode}/>`;
  });
  return `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${rows.join('')}</Relationships>`;
}

function contentTypes(parts: PackagePart[]): string {
  const rows = [
    ...Object.entries(EXTENSIONS).map(([ext, type]) => `<Default Extension="${ext}" ContentType="${type}"/>`),
    ...parts
      .filter(({ type }) => type)
      .map(
        ({ path, type }) =>
          `<Override PartName="/${path}" ContentType="application/vnd.openxmlformats-officedocument.${type}+xml"/>`,
      ),
  ];
  return `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">${rows.join('')}</Types>`;
}

/** The first part is the document itself. The same parts give the same bytes. */
export function pack(parts: PackagePart[]): Promise<Uint8Array> {
  const zip = new JSZip();
  const add = (path: string, content: string | Uint8Array) =>
    zip.file(
      path,
      typeof content === 'string'
        ? `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n${content}`
        : content,
      {
        date: new Date(Date.UTC(2026, 10, 12)),
        createFolders: false,
      },
    );
  add('[Content_Types].xml', contentTypes(parts));
  add('_rels/.rels', relationships([{ id: 'rId1', type: 'officeDocument', target: parts[0].path }]));
  for (const { path, content, related } of parts) {
    add(path, content);
    if (related?.length) add(path.replace(/[^/]+$/, '_rels/$&.rels'), relationships(related));
  }
  return zip.generateAsync({ type: 'uint8array', compression: 'DEFLATE' });
}
