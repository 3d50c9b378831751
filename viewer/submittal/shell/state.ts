/** What the bars show besides the state of the document and the marks. */
export interface Bars {
  /** The top bar is shown; else the pill stands for it. */
  top: boolean;
  /** The overflow menu and the colour pop-up, never both. */
  menu: boolean;
  colour: boolean;
  /** The page being read, from 1; 0 while none is laid out. */
  page: number;
  /** The action bar is short of room: its Markup key shows the icon alone. */
  compact: boolean;
}

export const bars: Bars = { top: false, menu: false, colour: false, page: 0, compact: false };
