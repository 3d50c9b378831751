// The ZIP package of a workbook: its parts, their relationships and content types. Parts are unpacked on first use,
// and those that nobody changes go into the saved file as they came. Paths have no leading slash; case does not count.
import { XML_DECLARATION } from '@borgar/simple-xml';
import JSZip from 'jszip';
import { createUnpacker, withZip64Marked } from '../../base/archive.ts';
import { appendElement, attr, children, type Element, parseXml, printXml, removeElement } from './xml.ts';

/** More than a phone has room for once it is read into cells. */
const MOST_UNPACKED_BYTES = 150_000_000;

const CONTENT_TYPES = '[Content_Types].xml';
const PACKAGE_SCHEMAS = 'http://schemas.openxmlformats.org/package/2006';
const NO_RELATIONSHIPS = `<Relationships xmlns="${PACKAGE_SCHEMAS}/relationships"/>`;

export interface Relationship {
  id: string;
  /** The last word of its type, in lower case, which both editions of the standard share: "worksheet", "comments". */
  kind: string;
  /** A part's path, or the address as written when it is `external`. */
  target: string;
  external: boolean;
  element: Element;
}

function unescaped(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return path;
  }
}

const keyOf = (path: string) => unescaped(path).replaceAll('\\', '/').replace(/^\/+/, '').toLowerCase();

/** The path of the relationships of a part; '' stands for the package itself. */
const relationshipsPath = (path: string): string => path.replace(/[^/]*$/, (name) => `_rels/${name}.rels`);

function resolve(from: string, target: string): string {
  const steps = /^[/\\]/.test(target) ? [] : from.split('/').slice(0, -1);
  for (const step of target.split(/[/\\]/)) {
    if (step === '..') steps.pop();
    else if (step && step !== '.') steps.push(step);
  }
  return steps.join('/');
}

function relative(from: string, path: string): string {
  const [folders, steps] = [from.split('/').slice(0, -1), path.split('/')];
  let shared = 0;
  while (shared < folders.length && folders[shared] === steps[shared]) shared++;
  return '../'.repeat(folders.length - shared) + steps.slice(shared).join('/');
}

function decode(bytes: Uint8Array): string {
  if (bytes[0] === 0xff || bytes[1] === 0) return new TextDecoder('utf-16le').decode(bytes);
  if (bytes[0] === 0xfe || bytes[0] === 0) return new TextDecoder('utf-16be').decode(bytes);
  const declared = /encoding=["'](iso-8859-\d+|windows-125\d)/i.exec(
    String.fromCharCode(...bytes.subarray(0, 80)),
  );
  return new TextDecoder(declared?.[1] ?? 'utf-8').decode(bytes);
}

/** Much faster than `encode` on a large text. A character takes at most three bytes. */
function encode(text: string): Uint8Array {
  const bytes = new Uint8Array(text.length * 3);
  return bytes.slice(0, new TextEncoder().encodeInto(text, bytes).written);
}

export class Package {
  readonly #zip: JSZip;
  readonly #unpack = createUnpacker(MOST_UNPACKED_BYTES);
  /** All by `keyOf`: the entries' own names, the parsed parts, and how to print each changed one. */
  readonly #names = new Map<string, string>();
  readonly #roots = new Map<string, Promise<Element>>();
  readonly #changed = new Map<string, () => string | Promise<string>>();

  /** Without an archive: an empty package. */
  constructor(zip = new JSZip()) {
    this.#zip = zip;
    for (const { name, dir } of Object.values(zip.files)) if (!dir) this.#names.set(keyOf(name), name);
  }

  static async open(bytes: Uint8Array): Promise<Package> {
    return new Package(await JSZip.loadAsync(withZip64Marked(bytes)));
  }

  paths(): string[] {
    return [...this.#names.values()].map((name) => name.replaceAll('\\', '/').replace(/^\/+/, ''));
  }

  has(path: string): boolean {
    return this.#names.has(keyOf(path));
  }

  /** The first path that no part has, with a number from 1 in place of the "#". */
  freePath(pattern: string): string {
    let number = 1;
    while (this.has(pattern.replace('#', String(number)))) number++;
    return pattern.replace('#', String(number));
  }

  /** The part's text now. Rejects when there is no such part. */
  async text(path: string): Promise<string> {
    const print = this.#changed.get(keyOf(path));
    if (print) return print();
    const name = this.#names.get(keyOf(path));
    if (name === undefined) throw new Error(`the part ${path} is missing`);
    return decode(await this.#unpack(this.#zip.files[name]));
  }

  /** The part's root: the same element for every caller. Who changes it calls `touch`. */
  xml(path: string): Promise<Element> {
    const key = keyOf(path);
    const whenEmpty = key.endsWith('.rels') ? NO_RELATIONSHIPS : '';
    if (!this.#roots.has(key))
      this.#roots.set(
        key,
        this.text(path).then((text) => parseXml(text || whenEmpty)),
      );
    return this.#roots.get(key)!;
  }

  /** Has the root that `xml` gave written to the file, as it is by then. */
  touch(path: string): void {
    const root = this.#roots.get(keyOf(path));
    if (!root) throw new Error(`the part ${path} was not parsed`);
    this.#changed.set(keyOf(path), async () => printXml(await root));
  }

  /** Adds or replaces a part: its XML text, or a function that prints its root when the file is written. */
  put(path: string, content: string | (() => string)): void {
    const key = keyOf(path);
    if (!this.#names.has(key)) this.#names.set(key, path);
    this.#roots.delete(key);
    this.#changed.set(
      key,
      typeof content === 'string' ? () => content.replace(/^\s*<\?xml[^>]*>\s*/, '') : content,
    );
  }

  /** Removes a part with its own relationships and its content type. Those that point at it are the caller's. */
  async remove(path: string): Promise<void> {
    for (const key of [keyOf(path), keyOf(relationshipsPath(path))]) {
      const name = this.#names.get(key);
      if (name !== undefined) delete this.#zip.files[name];
      for (const map of [this.#names, this.#roots, this.#changed]) map.delete(key);
      await this.setContentType(key, null);
    }
  }

  /** Those of a part, or with '' of the package. */
  async relationships(path: string): Promise<Relationship[]> {
    const list = relationshipsPath(path);
    if (!this.has(list)) return [];
    return children(await this.xml(list), 'Relationship').map((element) => {
      const external = attr(element, 'TargetMode') === 'External';
      const target = attr(element, 'Target');
      const kind = attr(element, 'Type').split('/').at(-1)!.toLowerCase();
      return {
        id: attr(element, 'Id'),
        kind,
        target: external ? target : resolve(path, target),
        external,
        element,
      };
    });
  }

  /** The paths of the existing parts of one kind that a part points at. */
  async related(path: string, kind: string): Promise<string[]> {
    return (await this.relationships(path))
      .filter((one) => one.kind === kind.toLowerCase() && !one.external && this.has(one.target))
      .map(({ target }) => target);
  }

  /** Answers the new id. `type` is the whole address of the type; `target` a part's path, or an outside address. */
  async addRelationship(path: string, type: string, target: string, external = false): Promise<string> {
    const list = relationshipsPath(path);
    if (!this.has(list)) {
      this.put(list, NO_RELATIONSHIPS);
      // Some programs give each list its own content type, and none to the extension.
      await this.ensureDefaultType('rels', 'application/vnd.openxmlformats-package.relationships+xml');
    }
    const root = await this.xml(list);
    this.touch(list);
    const taken = new Set(root.children.map((element) => attr(element, 'Id')));
    let number = taken.size + 1;
    while (taken.has(`rId${number}`)) number++;
    appendElement(root, 'Relationship', {
      Id: `rId${number}`,
      Type: type,
      Target: external ? target : relative(path, target),
      TargetMode: external ? 'External' : undefined,
    });
    return `rId${number}`;
  }

  removeRelationship(path: string, { element }: Relationship): void {
    removeElement(element);
    this.touch(relationshipsPath(path));
  }

  /** Gives one part its content type; null takes its entry away. */
  async setContentType(path: string, type: string | null): Promise<void> {
    const root = await this.#contentTypes();
    const entry = children(root, 'Override').find((one) => keyOf(attr(one, 'PartName')) === keyOf(path));
    if (type === null) removeElement(entry);
    else if (entry) entry.setAttribute('ContentType', type);
    else appendElement(root, 'Override', { PartName: `/${path}`, ContentType: type });
    if (entry || type !== null) this.touch(CONTENT_TYPES);
  }

  /** Gives the parts with an extension a content type, unless they have one. */
  async ensureDefaultType(extension: string, type: string): Promise<void> {
    const root = await this.#contentTypes();
    if (children(root, 'Default').some((one) => attr(one, 'Extension').toLowerCase() === extension)) return;
    root.prepend(appendElement(root, 'Default', { Extension: extension, ContentType: type }));
    this.touch(CONTENT_TYPES);
  }

  async bytes(): Promise<Uint8Array> {
    for (const [key, print] of this.#changed) {
      const text = `${XML_DECLARATION}\n${await print()}`;
      this.#zip.file(this.#names.get(key)!, encode(text), { createFolders: false });
    }
    return this.#zip.generateAsync({
      type: 'uint8array',
      compression: 'DEFLATE',
      compressionOptions: { level: 1 },
    });
  }

  #contentTypes(): Promise<Element> {
    if (!this.has(CONTENT_TYPES))
      this.put(CONTENT_TYPES, `<Types xmlns="${PACKAGE_SCHEMAS}/content-types"/>`);
    return this.xml(CONTENT_TYPES);
  }
}
