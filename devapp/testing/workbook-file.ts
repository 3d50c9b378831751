// Small XLSX files for tests, written as the XML that another program would have put into them.
import { type PackagePart, pack, RELATIONSHIPS, type Relationship } from '../sample/office/package.ts';

export const SPACES = `xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="${RELATIONSHIPS}"`;

export interface SheetSource {
  /** The children of `worksheet`. */
  xml: string;
  name?: string;
  state?: string;
  kind?: 'worksheet' | 'chartsheet';
  related?: Relationship[];
}

/** Each text holds the children of its part's root. */
export interface WorkbookSource {
  sheets: SheetSource[];
  /** What stands before and after `sheets` in the workbook part. */
  before?: string;
  after?: string;
  styles?: string;
  strings?: string;
  parts?: PackagePart[];
}

export function workbookFile({
  sheets,
  before = '',
  after = '',
  styles = '',
  strings = '',
  parts = [],
}: WorkbookSource) {
  const tabs = sheets.map(
    ({ name, state = 'visible' }, i) =>
      `<sheet name="${name ?? `Sheet${i + 1}`}" sheetId="${i + 1}" state="${state}" r:id="s${i}"/>`,
  );
  const own = [
    ...sheets.map(({ xml, related, kind = 'worksheet' }, i) => ({
      id: `s${i}`,
      kind,
      target: `${kind}s/sheet${i + 1}.xml`,
      content: `<${kind} ${SPACES}>${xml}</${kind}>`,
      related,
    })),
    {
      id: 'a',
      kind: 'styles',
      target: 'styles.xml',
      content: `<styleSheet ${SPACES}>${styles}</styleSheet>`,
    },
    {
      id: 'b',
      kind: 'sharedStrings',
      target: 'sharedStrings.xml',
      content: `<sst ${SPACES}>${strings}</sst>`,
    },
  ];
  return pack([
    {
      path: 'xl/workbook.xml',
      type: 'spreadsheetml.sheet.main',
      content: `<workbook ${SPACES}>${before}<sheets>${tabs.join('')}</sheets>${after}</workbook>`,
      related: own.map(({ id, kind, target }) => ({ id, type: kind, target })),
    },
    ...own.map((part) => ({ ...part, path: `xl/${part.target}`, type: `spreadsheetml.${part.kind}` })),
    ...parts,
  ]);
}
