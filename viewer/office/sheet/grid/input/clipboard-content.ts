// What the clipboard holds, and whether it is a table that was copied in a grid like this one.
import type { CopiedCell } from '../../model/clipboard-formats.ts';

export interface ClipboardContent {
  text: string;
  /** Empty when there is none, null where only text can be read. */
  html: string | null;
}

export const contentOf = ({ clipboardData }: ClipboardEvent): ClipboardContent => ({
  text: clipboardData?.getData('text/plain') ?? '',
  html: clipboardData?.getData('text/html') ?? null,
});

/** For a button. Null where the web view lets nothing be read. */
export async function readClipboard(): Promise<ClipboardContent | null> {
  try {
    const items = await navigator.clipboard.read();
    const read = async (type: string) => {
      const item = items.find(({ types }) => types.includes(type));
      return item ? (await item.getType(type)).text() : '';
    };
    return { text: await read('text/plain'), html: await read('text/html') };
  } catch {
    const text = await navigator.clipboard?.readText?.().catch(() => null);
    return typeof text === 'string' ? { text, html: null } : null;
  }
}

export const hasMark = (html: string, mark: string): boolean => html.includes(`data-cells="${mark}"`);

function cellIn(element: HTMLTableCellElement): CopiedCell {
  for (const line of element.querySelectorAll('br')) line.replaceWith('\n');
  const { kind, value, format } = element.dataset;
  return { text: element.textContent ?? '', kind, value, format };
}

/** The cells of a table that another grid has copied, by row and column; null for any other content. */
export function copiedTable(html: string | null): CopiedCell[][] | null {
  if (!html?.includes('data-cells')) return null;
  const page = new DOMParser().parseFromString(html, 'text/html');
  const table = page.querySelector<HTMLTableElement>('table[data-cells]');
  if (!table?.rows.length) return null;
  const rows: CopiedCell[][] = Array.from(table.rows, () => []);
  Array.from(table.rows).forEach(({ cells }, r) => {
    let c = 0;
    for (const element of cells) {
      while (rows[r][c]) c++;
      // Under a merge lie empty cells.
      for (let y = r; y < Math.min(r + element.rowSpan, rows.length); y++)
        for (let x = c; x < c + element.colSpan; x++) rows[y][x] = { text: '' };
      rows[r][c] = cellIn(element);
    }
  });
  return rows;
}
