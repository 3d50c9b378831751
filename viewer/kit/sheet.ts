// The bottom sheet.
import { keyed } from 'lit-html/directives/keyed.js';
import { icon } from './icons.ts';
import { html, nothing, render, type TemplateResult } from './markup.ts';
import { changedUnderFinger, GUARD_MS, guardOpening } from './second-taps.ts';
import { fitAboveKeyboard } from './sheet-fit.ts';
import { ltr } from './texts.ts';
import { raiseToasts } from './toast.ts';

type Markup = TemplateResult | readonly TemplateResult[] | typeof nothing;

/** What a sheet shows: its head, the part that scrolls and the buttons at its foot. */
export interface SheetView {
  title: string;
  /** A second line, in the direction of its own text. */
  sub?: string;
  /** Stands before the title: a mark's number, an icon. */
  lead?: Markup;
  /** The tip of the close button. */
  closeTip?: string;
  body: Markup;
  foot?: Markup;
}

/** One opening of the sheet. Its owner may keep fields of its own in it. */
export interface SheetRecord {
  /** What the sheet is: "goto", "mark" … */
  kind: string;
  /** Called at the opening and at every `paint`. */
  view(): SheetView;
  /** Selector of the field to type in at once. */
  focus?: string;
  /** At least 55 % of the visible height, for lists that grow while they are read. */
  tall?: boolean;
  /** About something on the drawing, which stays bright. */
  work?: boolean;
  /**
   * For a sheet that opens by itself: the screen's bottom bar. Somebody may be tapping in rhythm there, so the sheet
   * stands above the bar, and a tap on the bar does nothing.
   */
  bar?: HTMLElement | null;
  onOpen?(sheet: HTMLElement): void;
  /** Runs when the close button is pressed, before `onClose`. */
  onCloseButton?(): void;
  /** Runs however the sheet is closed, also when another one takes its place. */
  onClose?(): void;
}

export interface SheetRules {
  t(english: string): string;
  log(line: string): void;
}

/** The one bottom sheet of a screen. */
export interface Sheet<Of extends SheetRecord = SheetRecord> {
  /** The open sheet, null when there is none. */
  readonly now: Of | null;
  /** Opens a sheet; one that is open gives way, even when it is busy. */
  open(record: Of): void;
  /** Paints the open sheet again, keeping focus and scroll. */
  paint(): void;
  /** Closes the sheet and answers whether none is open now: a busy one closes only by `force`. */
  close(force?: boolean): boolean;
  /** While busy the sheet cannot be closed or typed in. Fields with `data-lock` stay locked afterwards. */
  busy(on: boolean): void;
  /** Shows why the sheet's action failed, '' takes it away. */
  error(text: string): void;
  /** Shows how far the sheet's action is, '' without percent takes it away. */
  progress(text: string, percent?: number | null): void;
  /** True for the moment after the opening in which the sheet takes no tap. */
  justOpened(): boolean;
}

/** The time a closed sheet takes to slide out. */
const OUT_MS = 230;

/** Makes the sheet in `layer`, an element that covers the screen; it dims the screen while a sheet is open. */
export function createSheet<Of extends SheetRecord = SheetRecord>(
  layer: HTMLElement,
  rules: SheetRules,
): Sheet<Of> {
  let now: Of | null = null;
  let openedAt = 0;
  let isBusy = false;
  let error = '';
  let progress: { text: string; percent: number | null } | null = null;
  let hiding: ReturnType<typeof setTimeout> | undefined;
  /** What `busy` disabled, to be enabled again. */
  const locked = new Set<Element>();

  layer.classList.add('sheet-layer');
  layer.hidden = true;
  const barHeight = new ResizeObserver(([{ target }]) => keepClear((target as HTMLElement).offsetHeight));
  const keepClear = (px: number) => layer.style.setProperty('--bar', `${px}px`);
  const measure = fitAboveKeyboard(layer);

  function paint() {
    if (!now) return;
    const { title, sub, lead, closeTip, body, foot } = now.view();
    render(
      // A new record gets new elements: nothing of the last sheet's typing or scrolling stays.
      keyed(
        now,
        html`<div class="sheet ${now.tall ? 'tall' : ''}" role="dialog" aria-modal="true" aria-label=${title} tabindex="-1" data-kind=${now.kind}>
          <header>
            ${lead ?? nothing}
            <div class="title"><h2>${title}</h2>${sub ? html`<small class="sub" dir="auto">${sub}</small>` : nothing}</div>
            <button class="key bare icon-only" data-x aria-label=${rules.t('Close')} title=${closeTip ?? nothing} @click=${closeByButton}>${icon('close')}</button>
          </header>
          <div class="in">${body}${paintProgress()}${error ? html`<p class="alert stop" role="alert">⚠ <span>${error}</span></p>` : nothing}</div>
          ${foot ? html`<footer>${foot}</footer>` : nothing}
        </div>`,
      ),
      layer,
    );
    if (isBusy) lock();
  }

  function closeByButton() {
    now?.onCloseButton?.();
    close();
  }

  function paintProgress() {
    if (!progress) return nothing;
    const { text, percent } = progress;
    const done = percent === null ? '' : ltr(`${Math.round(percent)}%`);
    return html`<div class="progress tall ${done ? '' : 'unknown'}" style="--done:${percent ?? 0}%"><i></i></div>
      <p class="sub small" role="status">${[text, done].filter(Boolean).join(' ')}</p>`;
  }

  function lock() {
    for (const part of layer.querySelectorAll<HTMLInputElement>('[data-x], textarea, input, select')) {
      if (part.disabled) continue;
      part.disabled = true;
      locked.add(part);
    }
  }

  function busy(on: boolean) {
    isBusy = on && now !== null;
    if (isBusy) return lock();
    for (const part of locked) (part as HTMLInputElement).disabled = part.hasAttribute('data-lock');
    locked.clear();
  }

  function open(record: Of) {
    close(true);
    clearTimeout(hiding);
    now = record;
    openedAt = performance.now();
    guardOpening(layer);
    error = '';
    progress = null;
    layer.classList.remove('leaving');
    layer.classList.toggle('work', record.work === true);
    layer.hidden = false;
    barHeight.disconnect();
    keepClear(record.bar?.offsetHeight ?? 0);
    if (record.bar) barHeight.observe(record.bar);
    raiseToasts(true);
    paint();
    measure();
    const sheet = layer.firstElementChild as HTMLElement;
    const field = record.focus ? sheet.querySelector<HTMLElement>(record.focus) : null;
    (field ?? sheet).focus({ preventScroll: true });
    if (
      field instanceof HTMLTextAreaElement ||
      (field instanceof HTMLInputElement && field.selectionEnd !== null)
    ) {
      field.setSelectionRange(field.value.length, field.value.length);
    }
    record.onOpen?.(sheet);
  }

  function close(force = false): boolean {
    if (!now) return true;
    if (isBusy && !force) return false;
    const closed = now;
    busy(false);
    now = null;
    // An answer may have closed it, long after the tap.
    changedUnderFinger();
    raiseToasts(false);
    if (layer.contains(document.activeElement)) (document.activeElement as HTMLElement).blur();
    layer.classList.add('leaving');
    hiding = setTimeout(() => {
      layer.hidden = true;
      render(nothing, layer);
    }, OUT_MS);
    try {
      closed.onClose?.();
    } catch (failure) {
      rules.log(failure instanceof Error ? failure.message : String(failure));
    }
    return true;
  }

  layer.addEventListener('click', ({ target, clientY }) => {
    const isOnBar = now?.bar && clientY >= now.bar.getBoundingClientRect().top;
    if (target === layer && !isOnBar) close();
  });

  return {
    get now() {
      return now;
    },
    open,
    paint,
    close,
    busy,
    error(text) {
      error = text;
      paint();
      layer.querySelector('[role="alert"]')?.scrollIntoView({ block: 'nearest' });
    },
    progress(text, percent = null) {
      const known = typeof percent === 'number' && percent >= 0 ? percent : null;
      progress = text || known !== null ? { text, percent: known } : null;
      paint();
    },
    justOpened: () => now !== null && performance.now() - openedAt < GUARD_MS,
  };
}
