// Writes a worksheet's changed notes: their texts, and the hidden boxes without which a program does not show them.
import { cellName } from '../../formulas/addresses.ts';
import { keyOf } from '../../model/ranges.ts';
import { optionalXml, type Worksheet } from '../file.ts';
import { keepChildren } from '../move-ranges.ts';
import { appendElement, attr, child, children, type Element, relationshipId, removeElement } from '../xml.ts';
import type { ChangedCell } from './changes.ts';
import { keyOfRef } from './links.ts';
import { addPart, freePathIn, placedChild, relationshipType, setRelationshipId, unrelate } from './schema.ts';
import { appendText } from './value.ts';

const VML_TYPE = 'application/vnd.openxmlformats-officedocument.vmlDrawing';
/**
 * Declared on every box and not just on the root, since a box may be put into an existing drawing
 * that binds its prefixes differently.
 */
const SPACES =
  'xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:x="urn:schemas-microsoft-com:office:excel"';
/**
 * Each box refers to this by its id, so a drawing needs it once.
 */
const BOX_TYPE = `<v:shapetype ${SPACES} id="_x0000_t202" coordsize="21600,21600" o:spt="202" path="m,l,21600r21600,l21600,xe"><v:stroke joinstyle="miter"/><v:path gradientshapeok="t" o:connecttype="rect"/></v:shapetype>`;
/** Each drawing numbers its shapes in a block of its own. */
const BLOCK = 1024;
/**
 * The space after the name keeps `shapetype` out, and the back reference makes the closing tag
 * have the same prefix as the opening one.
 */
const SHAPE = /<(\w+:shape)\s[\s\S]*?<\/\1>/g;
/**
 * Counts other shapes than notes too, so that a drawing which still holds some is kept when its
 * last note goes.
 */
const HAS_SHAPES = /<\w+:(?:shape|rect|oval|line|group|roundrect)[\s>]/;

interface Note {
  r: number;
  c: number;
  text: string;
}

/**
 * `r` and `c` count from zero, and `keyOfShape` reads them back from the Row and Column elements.
 * The anchor starts in the column after the cell.
 */
function box({ r, c, text }: Note, id: number): string {
  // Guesses 28 characters to a line, and the added 1 gives an empty line its height. A text with
  // lines of 5 and 60 characters takes 1 + 3 = 4 lines, so the box gets 5 rows and 75pt.
  const lines = text.split('\n').reduce((sum, line) => sum + Math.ceil((line.length + 1) / 28), 0);
  // Starts one row above the cell, except in the first row, and spans 4 to 30 rows however short
  // or long the text is.
  const [top, rows] = [Math.max(r - 1, 0), Math.min(Math.max(lines + 1, 4), 30)];
  return `<v:shape ${SPACES} id="_x0000_s${id}" type="#_x0000_t202" style="position:absolute;width:144pt;height:${rows * 15}pt;z-index:1;visibility:hidden" fillcolor="#ffffe1" o:insetmode="auto"><v:fill color2="#ffffe1"/><v:shadow on="t" color="black" obscured="t"/><v:path o:connecttype="none"/><v:textbox style="mso-direction-alt:auto"/><x:ClientData ObjectType="Note"><x:MoveWithCells/><x:SizeWithCells/><x:Anchor>${[c + 1, 15, top, 10, c + 4, 15, top + rows, 10].join(', ')}</x:Anchor><x:AutoFill>False</x:AutoFill><x:Row>${r}</x:Row><x:Column>${c}</x:Column></x:ClientData></v:shape>`;
}

/** The "r_c" of a note's box; empty for any other shape. */
function keyOfShape(shape: string): string {
  // A shape without these elements gives NaN, which matches no cell.
  const [r, c] = [/:Row>\s*(\d+)/, /:Column>\s*(\d+)/].map((pattern) => Number(pattern.exec(shape)?.[1]));
  return /ObjectType=["']Note/.test(shape) ? keyOf(r, c) : '';
}

/**
 * Gives 0 for a text without numbered shapes.
 */
const lastShapeId = (vml: string) =>
  [...vml.matchAll(/_x0000_s(\d+)/g)].reduce((last, [, id]) => Math.max(last, Number(id)), 0);

/**
 * Looks at the drawings of the whole package, not just this sheet's. If the highest number is
 * 2049, it lies in block 2, so block 3 is free and its first box gets 3073. Without any drawing
 * the answer is 1.
 */
async function freeBlock({ file }: Worksheet): Promise<number> {
  const drawings = file.package.paths().filter((path) => /\.vml$/i.test(path));
  const texts = await Promise.all(drawings.map((path) => file.package.text(path)));
  return Math.floor(lastShapeId(texts.join()) / BLOCK) + 1;
}

/** Such drawings are seldom sound XML, so they are changed as text. */
async function writeBoxes(worksheet: Worksheet, notes: Note[]): Promise<void> {
  const { file, root } = worksheet;
  const parts = file.package;
  const link = child(root, 'legacyDrawing');
  const id = link && relationshipId(link);
  // A reference whose part is not in the package counts as no drawing, and `old` is then empty.
  const found = (await parts.relationships(worksheet.path)).find(
    (one) => one.id === id && parts.has(one.target),
  );
  const old = found ? await parts.text(found.target) : '';
  const gone = new Set(notes.filter(({ text }) => !text).map(({ r, c }) => keyOf(r, c)));
  // Only boxes of emptied notes go. A note with a new text keeps its box, which holds no text
  // itself, along with its size and place.
  let vml = old.replace(SHAPE, (shape) => (gone.has(keyOfShape(shape)) ? '' : shape));
  const boxed = new Set(vml.match(SHAPE)?.map(keyOfShape));
  const added = notes.filter(({ r, c, text }) => text && !boxed.has(keyOf(r, c)));

  // Nothing is drawn here, or nothing is left: the old reference goes, and a new drawing is made
  // only if a note needs a box.
  if (!HAS_SHAPES.test(vml)) {
    removeElement(link);
    await unrelate(file, worksheet, (one) => one.id === id);
    if (added.length === 0) return;
    const block = await freeBlock(worksheet);
    const path = freePathIn(file, 'drawings/vmlDrawing#.vml');
    // The numbers must lie in the block that `idmap` names below, hence the same `block` for both.
    const boxes = added.map((note, i) => box(note, block * BLOCK + i + 1)).join('');
    const layout = `<o:shapelayout v:ext="edit"><o:idmap v:ext="edit" data="${block}"/></o:shapelayout>`;
    parts.put(path, `<xml ${SPACES}>${layout}${BOX_TYPE}${boxes}</xml>`);
    await parts.ensureDefaultType('vml', VML_TYPE);
    const newId = await parts.addRelationship(worksheet.path, relationshipType(file, 'vmlDrawing'), path);
    return setRelationshipId(file, placedChild(root, 'legacyDrawing'), newId);
  }
  if (added.length > 0) {
    // Counts on from `old` and not from `vml`, so that the number of a box just removed is not
    // given out again. The last "</" opens the closing tag of the root, and the new boxes go in
    // before it.
    const [last, end] = [lastShapeId(old) || BLOCK, vml.lastIndexOf('</')];
    const type = /id=["']_x0000_t202/.test(vml) ? '' : BOX_TYPE;
    vml =
      vml.slice(0, end) + type + added.map((note, i) => box(note, last + i + 1)).join('') + vml.slice(end);
  }
  // `found` is set here: without it `old` is empty, has no shapes, and the branch above has
  // returned.
  if (vml !== old) parts.put(found!.target, vml);
}

/** A conversation shows in the grid as its note, and would hide what was made of that. */
async function dropThreads(worksheet: Worksheet, changed: Set<string>): Promise<void> {
  const { file } = worksheet;
  for (const path of await file.package.related(worksheet.path, 'threadedComment')) {
    const root = await optionalXml(file.package, path);
    // A part without an entry for a changed cell is not touched.
    if (!root?.children.some((entry) => changed.has(keyOfRef(entry)))) continue;
    file.package.touch(path);
    if (!keepChildren(root, (entry) => !changed.has(keyOfRef(entry))))
      await unrelate(file, worksheet, ({ target }) => target === path);
  }
}

async function commentsOf(worksheet: Worksheet): Promise<{ path: string; root: Element }> {
  if (worksheet.comments) return worksheet.comments;
  const { file } = worksheet;
  // Taken off first, so that the sheet does not end up with two relationships of this kind.
  await unrelate(file, worksheet, ({ kind }) => kind === 'comments');
  const path = freePathIn(file, 'comments#.xml');
  await addPart(file, worksheet.path, { kind: 'comments', path, root: 'comments', content: '' });
  return { path, root: await file.package.xml(path) };
}

function namelessAuthor(root: Element): number {
  const list = placedChild(root, 'authors');
  // Also true for an empty list, so the search below always finds one. A new author goes to the
  // end, because comments refer to authors by position.
  if (list.children.every((author) => author.textContent)) appendElement(list, 'author');
  return list.children.findIndex((author) => !author.textContent);
}

export async function writeNotes(worksheet: Worksheet, changes: readonly ChangedCell[]): Promise<void> {
  if (changes.length === 0) return;
  // An empty text means that the note is gone. Such entries stay in the list, since their comment,
  // conversation and box have to be removed.
  const notes = changes.map(({ r, c, cell }) => ({ r, c, text: cell?.ps?.value ?? '' }));
  const changed = new Set(notes.map(({ r, c }) => keyOf(r, c)));
  const { path, root } = await commentsOf(worksheet);
  const list = placedChild(root, 'commentList');
  const authors = children(child(root, 'authors'), 'author');
  // Must be read before the old comments are removed, so that a rewritten note keeps its author.
  const authorIds = new Map(list.children.map((comment) => [keyOfRef(comment), attr(comment, 'authorId')]));
  keepChildren(list, (comment) => !changed.has(keyOfRef(comment)));
  for (const { r, c, text } of notes.filter((note) => note.text)) {
    const id = authorIds.get(keyOf(r, c));
    // "tc=…" is no person, but the number of a conversation.
    const authorId = id && !authors[Number(id)]?.textContent.startsWith('tc=') ? id : namelessAuthor(root);
    appendText(
      appendElement(appendElement(list, 'comment', { ref: cellName(r, c), authorId }), 'text'),
      text,
    );
  }
  worksheet.file.package.touch(path);
  if (list.children.length === 0)
    await unrelate(worksheet.file, worksheet, ({ kind }) => kind === 'comments');
  // Gets the emptied notes as well: a conversation left at such a cell would bring the note back.
  await dropThreads(worksheet, changed);
  await writeBoxes(worksheet, notes);
}
