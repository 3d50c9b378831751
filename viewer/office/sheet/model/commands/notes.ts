// The note and the link of the selection's first cell.
import { changed, hasContent } from '../cells.ts';
import { shownText } from '../display-text.ts';
import type { BookEdit } from '../edits.ts';
import { extentAt } from '../merges.ts';
import { keyOf } from '../ranges.ts';
import { withContent } from '../values.ts';
import { Draft } from './draft.ts';
import { Refusal, type Target } from './target.ts';
import { needLength } from './typing.ts';

function anchorOf({ sheet, ranges: [first] }: Target): [r: number, c: number] {
  const { row, column } = extentAt(sheet, first.row[0], first.column[0]);
  return [row[0], column[0]];
}

/** A blank text removes the note. */
export function setNote(target: Target, value: string): BookEdit[] {
  needLength(value);
  const draft = new Draft(target);
  const [r, c] = anchorOf(target);
  const cell = draft.get(r, c);
  const ps = { left: null, top: null, width: null, height: null, isshow: false, ...cell?.ps, value };
  draft.set(r, c, changed(cell, { ps: value.trim() ? ps : undefined }));
  return draft.edits();
}

function fullAddress(typed: string): string {
  if (/^(?:https?:\/\/|mailto:)\S+$/i.test(typed)) return typed;
  if (/^[^\s@:/]+@[^\s@:/]+\.[^\s@:/]+$/.test(typed)) return `mailto:${typed}`;
  if (/^[^\s@:/.]+(?:\.[^\s@:/.]+)+(?::\d+)?(?:[/?#]\S*)?$/.test(typed)) return `https://${typed}`;
  throw new Refusal('Enter a web address or an e-mail address.');
}

const LINK_LOOK = { un: 1, fc: '#0563c1' };

/** The cell shows `text`, else what it holds, else the address. A blank address removes the link. */
export function setLink(target: Target, address: string, text = ''): BookEdit[] {
  needLength(address + text);
  const draft = new Draft(target);
  const [r, c] = anchorOf(target);
  const typed = address.trim();
  const old = target.sheet.hyperlink?.[keyOf(r, c)];
  let cell = draft.get(r, c);
  if (!typed) {
    draft.setLink(r, c, undefined);
    if (old && cell?.fc === LINK_LOOK.fc) draft.set(r, c, changed(cell, { un: undefined, fc: undefined }));
    return draft.edits();
  }
  // An address that came with the file stays, of whatever kind it is.
  if (typed !== old?.linkAddress)
    draft.setLink(r, c, { linkType: 'external', linkAddress: fullAddress(typed), linkTooltip: '' });
  if (text ? text !== shownText(cell) : !hasContent(cell))
    cell = withContent(cell, text || typed) ?? undefined;
  draft.set(r, c, old ? cell : changed(cell, LINK_LOOK));
  return draft.edits();
}
