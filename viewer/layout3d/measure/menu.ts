// The measuring tool's menu.
import { html, nothing, render } from '../../kit/markup.ts';
import { letRepeat } from '../../kit/second-taps.ts';
import type { MeasureState } from './contract.ts';

export type MenuKey = 'auto' | 'manual' | 'undo' | 'clear';

/** What the menu needs of the tool that opens it. */
export interface MenuHost {
  t(english: string): string;
  lang: string;
  phone: boolean;
  dark: boolean;
  state(): MeasureState;
  choose(key: MenuKey): void;
  /** The menu has gone, whoever closed it. */
  closed(): void;
}

interface Row {
  key: MenuKey;
  label: string;
  tip?: string;
  /** Only switches have a tick. */
  on?: (state: MeasureState) => boolean;
}

const SWITCHES: readonly Row[] = [
  {
    key: 'auto',
    label: 'Dimensions',
    tip: 'Show the overall sizes and the sections',
    on: (state) => state.auto,
  },
  { key: 'manual', label: 'Measure two points', on: (state) => state.manual },
];
const COMMANDS: readonly Row[] = [
  { key: 'undo', label: 'Undo the last measure' },
  { key: 'clear', label: 'Clear the measures' },
];

letRepeat('data-vl3m', 'undo');

/** Room between the menu and the window's edges, and between the menu and its anchor. */
const MARGIN = 8;
const GAP = 4;

/** The open Measure menu. */
export class MeasureMenu {
  private readonly element = document.createElement('div');
  private readonly leaving = new AbortController();

  constructor(
    private readonly host: MenuHost,
    private readonly anchor: HTMLElement | undefined,
  ) {
    const { element } = this;
    element.className = `vl3m-menu${host.phone ? ' vl3m-phone' : ''}${host.dark ? ' vl3m-dark' : ''}`;
    element.setAttribute('role', 'menu');
    element.lang = host.lang;
    element.dir = host.lang === 'ar' ? 'rtl' : 'ltr';
    element.ariaLabel = host.t('Measure');
    this.paint();
    document.body.append(element);
    this.place();
    if (anchor) anchor.ariaExpanded = 'true';
    this.listen();
    setTimeout(() => element.querySelector('button')?.focus({ preventScroll: true }));
  }

  paint(): void {
    const { t, state } = this.host;
    const now = state();
    const nothingTaken = now.measures === 0 && !now.pending;
    const row = ({ key, label, tip, on }: Row) => html`<button data-vl3m=${key}
      role=${on ? 'menuitemcheckbox' : 'menuitem'} aria-checked=${on ? String(on(now)) : nothing}
      title=${tip ? t(tip) : nothing} ?disabled=${!on && nothingTaken}><i></i><span>${t(label)}</span></button>`;
    render(html`${SWITCHES.map(row)}<hr />${COMMANDS.map(row)}`, this.element);
  }

  /** Under the anchor, or above it where there is no room below; from the side where a line begins. */
  private place(): void {
    if (!this.anchor) return;
    const { left, right, top, bottom } = this.anchor.getBoundingClientRect();
    const width = this.element.offsetWidth || 230;
    const height = this.element.offsetHeight || 180;
    const roomX = window.innerWidth || 800;
    const roomY = window.innerHeight || 600;
    const start = this.host.lang === 'ar' ? right - width : left;
    const x = Math.max(MARGIN, Math.min(start, roomX - MARGIN - width));
    const above = top - GAP - height;
    const fitsBelow = bottom + GAP + height <= roomY - MARGIN;
    const y = Math.max(MARGIN, fitsBelow || above <= MARGIN ? bottom + GAP : above);
    this.element.style.left = `${Math.round(x)}px`;
    this.element.style.top = `${Math.round(y)}px`;
  }

  private listen(): void {
    const { element, anchor, leaving } = this;
    // Before the page's own handlers.
    const early = { capture: true, signal: leaving.signal };
    element.addEventListener('click', ({ target }) => {
      const key = (target as Element).closest<HTMLElement>('[data-vl3m]')?.dataset.vl3m;
      if (key) this.host.choose(key as MenuKey);
    });
    document.addEventListener(
      'pointerdown',
      ({ target }) => {
        // A press on the anchor is followed by its click, which closes the menu.
        if (!element.contains(target as Node) && !anchor?.contains(target as Node)) this.close();
      },
      early,
    );
    document.addEventListener(
      'keydown',
      (event) => {
        if (event.key !== 'Escape') return;
        event.stopPropagation();
        event.preventDefault();
        this.close();
        anchor?.focus();
      },
      early,
    );
    window.addEventListener('resize', () => this.place(), early);
  }

  close(): void {
    this.leaving.abort();
    this.element.remove();
    if (this.anchor) this.anchor.ariaExpanded = 'false';
    this.host.closed();
  }
}
