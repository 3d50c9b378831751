// Adds styles to a file. None that it has is ever changed, since many cells share each; equal ones are used again.
import { optionalXml, type XlsxFile } from '../file.ts';
import { BUILT_IN_FORMATS, REGIONAL_DATES } from '../number-formats.ts';
import { readStyles, type Style, styleEntries } from '../styles.ts';
import {
  appendElement,
  attr,
  child,
  cloneElement,
  descendants,
  type Element,
  numberAttr,
  parseXml,
  printXml,
  removeElement,
} from '../xml.ts';
import { addPart, freePathIn, placedChild, unrelate } from './schema.ts';

/** What each list begins with. The second fill is a hatching to the programs, whatever the file says. */
const FIRST_ENTRIES = {
  fonts: '<font><sz val="11"/><name val="Calibri"/><family val="2"/></font>',
  fills: '<fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill>',
  borders: '<border><left/><right/><top/><bottom/><diagonal/></border>',
  cellStyleXfs: '<xf numFmtId="0" fontId="0" fillId="0" borderId="0"/>',
  cellXfs: '<xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>',
  cellStyles: '<cellStyle name="Normal" xfId="0" builtinId="0"/>',
};

/** The built-in formats that read the same in every region. */
const FIXED_FORMATS = [0, 1, 2, 3, 4, 9, 10, 11, 12, 13, 48, 49];
const FIRST_OWN_FORMAT = 164;

const PARTS = { font: 'applyFont', fill: 'applyFill', border: 'applyBorder' } as const;

/** The parts to replace; the others stay. */
export type StyleChange = Omit<Style, 'xf'>;

export class StyleList {
  readonly root: Element;
  readonly #file: XlsxFile;
  /** For each list, its entries' numbers by their text. */
  readonly #known = new Map<string, Map<string, number>>();
  #isComplete = false;

  private constructor(file: XlsxFile, root: Element) {
    this.#file = file;
    this.root = root;
  }

  /** A file without a styles part gets one. A damaged part is replaced only when a style has to be added. */
  static async of(file: XlsxFile): Promise<StyleList> {
    const root = await optionalXml(file.package, file.stylesPath);
    if (root) return new StyleList(file, root);
    if (file.stylesPath)
      return new StyleList(file, parseXml(`<styleSheet xmlns="${file.root.namespaceURI}"/>`));
    await unrelate(file, file, ({ kind }) => kind === 'styles');
    const path = freePathIn(file, 'styles.xml');
    await addPart(file, file.path, { kind: 'styles', path, root: 'styleSheet', content: '' });
    file.stylesPath = path;
    const list = new StyleList(file, await file.package.xml(path));
    list.#complete();
    return list;
  }

  /** A number that the file has no style for shows as its first. */
  style(number: number): Style {
    return this.#file.styles[number] ?? this.#file.styles[0] ?? {};
  }

  /** The number of the style that is `number` with the change. */
  changed(number: number, change: StyleChange): number {
    if (!this.#isComplete) this.#complete();
    const old = this.style(number);
    const xf = cloneElement(old.xf!);
    for (const part of ['font', 'fill', 'border'] as const) {
      const element = change[part];
      if (!element) continue;
      xf.setAttribute(`${part}Id`, this.#numberOf(`${part}s`, element));
      xf.setAttribute(PARTS[part], 1);
    }
    if (change.format) {
      xf.setAttribute('numFmtId', this.#formatId(change.format));
      xf.setAttribute('applyNumberFormat', 1);
    }
    if (change.alignment) {
      removeElement(child(xf, 'alignment'));
      if (change.alignment.hasAttributes()) xf.prepend(cloneElement(change.alignment));
      xf.setAttribute('applyAlignment', 1);
    }
    const found = this.#numberOf('cellXfs', xf);
    const format = change.format ?? old.format;
    this.#file.styles[found] ??= { ...old, ...change, xf, format: format === 'General' ? undefined : format };
    return found;
  }

  #complete(): void {
    this.#isComplete = true;
    for (const [name, entries] of Object.entries(FIRST_ENTRIES)) {
      const prefix = this.root.prefix ? `${this.root.prefix}:` : '';
      const first = parseXml(`<list>${entries}</list>`.replace(/<\/?/g, (open) => open + prefix)).children;
      for (const entry of first.slice(styleEntries(this.root, name).length)) this.#append(name, entry);
    }
    this.#file.styles = readStyles(this.root);
  }

  #append(name: string, entry: Element): number {
    const list = placedChild(this.root, name);
    list.append(entry);
    const count = list.children.length;
    list.setAttribute('count', count);
    this.#file.package.put(this.#file.stylesPath!, () => printXml(this.root));
    return count - 1;
  }

  #numberOf(name: string, entry: Element): number {
    if (!this.#known.has(name)) {
      const entries = styleEntries(this.root, name).map((one, i) => [printXml(one), i] as const);
      this.#known.set(name, new Map(entries.reverse()));
    }
    const [known, text] = [this.#known.get(name)!, printXml(entry)];
    if (!known.has(text)) known.set(text, this.#append(name, cloneElement(entry)));
    return known.get(text)!;
  }

  #formatId(format: string): number {
    const used = this.#file.styles.find((style) => (style.format ?? 'General') === format);
    if (used) return numberAttr(used.xf, 'numFmtId') ?? 0;
    const own = styleEntries(this.root, 'numFmts');
    const idOf = (entry: Element) => numberAttr(entry, 'numFmtId') ?? 0;
    const listed = own.find((entry) => attr(entry, 'formatCode') === format);
    if (listed) return idOf(listed);
    const fixed = FIXED_FORMATS.find((id) => BUILT_IN_FORMATS[id] === format);
    if (fixed !== undefined && !own.some((entry) => idOf(entry) === fixed)) return fixed;
    return this.#addFormat(format);
  }

  #addFormat(formatCode: string): number {
    // The rules of conditional formats number their formats in the same row.
    const numFmtId = descendants(this.root, 'numFmt').reduce(
      (next, one) => Math.max(next, (numberAttr(one, 'numFmtId') ?? 0) + 1),
      FIRST_OWN_FORMAT,
    );
    this.#append(
      'numFmts',
      appendElement(placedChild(this.root, 'numFmts'), 'numFmt', { numFmtId, formatCode }),
    );
    return numFmtId;
  }

  /** For a file that is only printed: the dates that follow the reader's region read as in the grid. */
  fixDates(): void {
    const own = styleEntries(this.root, 'numFmts').map((entry) => numberAttr(entry, 'numFmtId'));
    const styles = ['cellStyleXfs', 'cellXfs'].flatMap((list) => styleEntries(this.root, list));
    for (const [id, code] of Object.entries(REGIONAL_DATES)) {
      const dated = styles.filter((xf) => numberAttr(xf, 'numFmtId') === Number(id));
      if (dated.length === 0 || own.includes(Number(id))) continue;
      const fixed = this.#addFormat(code);
      for (const xf of dated) xf.setAttribute('numFmtId', fixed);
    }
  }
}
