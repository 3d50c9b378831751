// What the scripts of the pages do with the page.
import { type Alert, alertBox, type Metric } from './blocks.ts';
import { html, type Markup } from './markup.ts';
import { patch } from './patch.ts';

export function byId<T extends HTMLElement = HTMLElement>(id: string): T {
  return document.getElementById(id) as T;
}

/** Replaces an element's content. */
export function write(id: string, content: Markup | string): void {
  byId(id).innerHTML = html`${content}`.text;
}

/** Sets an element's text. One that stays the same costs no layout, and one that changes keeps its node. */
export function setText(element: Element, text: string): void {
  const only = element.firstChild;
  if (!only || only.nodeType !== Node.TEXT_NODE || only.nextSibling) element.textContent = text;
  else if (only.nodeValue !== text) only.nodeValue = text;
}

/** Replaces the alerts; the area is empty when there are none. */
export function writeAlerts(id: string, alerts: readonly Alert[]): void {
  patch(id, html`${alerts.map(alertBox)}`);
}

/** Writes the numbers of a metric card that stands in the page from the start. */
export function fillMetric(
  id: string,
  { value, unit = '', sub = '' }: Pick<Metric, 'value' | 'unit'> & { sub?: string },
): void {
  setText(byId(`${id}Value`), value ?? '');
  setText(byId(`${id}Unit`), unit);
  setText(byId(`${id}Sub`), sub);
}

export function show(id: string, visible: boolean): void {
  byId(id).hidden = !visible;
}

let calculatePressed = false;
// Capturing: before the button's own handler.
document.addEventListener(
  'click',
  ({ target }) => {
    calculatePressed = target instanceof Element && target.closest('.btn-calc') !== null;
  },
  true,
);
// A press that was answered by a message box must not move the page later.
document.addEventListener('click', () => {
  calculatePressed = false;
});

/** Who pressed Calculate wants to see the answer: its beginning comes to stand below the header. */
function reveal(id: string): void {
  if (!calculatePressed) return;
  calculatePressed = false;
  // The answer is written after it is shown, and the page cannot scroll further than it is long.
  queueMicrotask(() => {
    const free = document.querySelector('.header')!.getBoundingClientRect().bottom + 12;
    scrollBy(0, byId(id).getBoundingClientRect().top - Math.max(free, 12));
  });
}

/** The results column shows one of these. Load schedule has no placeholder. */
function showOnly(shown: 'placeholder' | 'results' | 'refusal'): void {
  for (const id of ['placeholder', 'results', 'refusal']) {
    document.getElementById(id)?.toggleAttribute('hidden', id !== shown);
  }
  document.body.classList.toggle('has-result', shown === 'results');
  if (shown !== 'placeholder') reveal(shown);
}

/** Shows the results in place of the placeholder, or the placeholder again. */
export function showResults(visible: boolean): void {
  showOnly(visible ? 'results' : 'placeholder');
}

/** Shows an alert in place of the results. */
export function showRefusal(alert: Markup): void {
  write('refusal', alert);
  showOnly('refusal');
}

/** Moves the mark in a group of buttons to the one that stands for the value. */
export function markChoice(group: string, value: string | number | boolean): void {
  for (const button of byId(group).querySelectorAll<HTMLElement>('[data-value]')) {
    const chosen = button.dataset.value === String(value);
    button.classList.toggle('active', chosen);
    button.setAttribute('aria-pressed', String(chosen));
  }
}

/** How a page records what is chosen with buttons: it also marks the button, in the group that has the choice's name. */
export function chooser<Choices extends object>(choices: Choices) {
  return <Name extends keyof Choices & string>(name: Name, value: Choices[Name]): void => {
    choices[name] = value;
    markChoice(name, String(value));
  };
}

/** Shows an on/off switch on or off. */
export function turn(id: string, on: boolean): void {
  byId(id).classList.toggle('on', on);
  byId(id).setAttribute('aria-checked', String(on));
}

/** Puts the page's operations on the global object, where the markup's handlers find them. */
// biome-ignore lint/suspicious/noExplicitAny: operations take whatever their controls pass
export function publish(operations: Record<string, (...args: any[]) => unknown>): void {
  Object.assign(globalThis, operations);
}
