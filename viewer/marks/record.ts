/** What a renumber mark asks for: a printed terminal, contact or wire number gets a new one. */
export interface RenumberChange {
  what: 'terminal' | 'contact' | 'wire';
  /** The number as printed, and the new one. */
  from: string;
  to: string;
  /** The device tag printed nearest to the number, as its last hyphen part (-K1); '' for a wire. */
  tag: string;
  /** Wire changes only: colour code and cross-section before and after. */
  c_from?: string;
  c_to?: string;
  s_from?: string;
  s_to?: string;
}

export type MarkTool = 'pin' | 'box' | 'ink' | 'text' | 'renum';
export type MarkKind = 'comment' | 'highlight' | 'ink' | 'text_box' | 'renumber';

/** One note on a page, as stored on the device, on the server and in the draft. PDF points, y up. */
export interface TeamMark {
  id: string;
  /** 1-based page of the submittal. */
  page: number;
  page_label: string;
  tool: MarkTool;
  kind: MarkKind;
  /** "#rrggbb". Comes from others unchecked: escape it. */
  color: string;
  /** In size units, see `markUnit`. */
  width: number;
  text: string;
  rect: [number, number, number, number];
  points: [number, number][];
  /** Text boxes: the text wraps inside the box. */
  wrap?: 1;
  rn?: RenumberChange;
  /** UTC to the second, without zone. */
  created: string;
  author: string;
  /** Employee id; 0 or absent = not yet known to the group. */
  author_eid?: number;
  /** Set by the server: the mark is the asking employee's. */
  mine?: boolean;
}
