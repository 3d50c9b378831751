// How a calculator is described
//
// A folder beside this one is a calculator when it holds `main.ts`. The build makes one self-contained document of it:
//
//   page.ts          exports `page: CalculatorPage`: the markup that stands from the start. Runs at build time only.
//   main.ts          the page's script: state, setters, calculate. `publish({ … })` puts the operations on the global
//                    object; the markup calls them by name ('autoCalc()'). Runs at once; the document is laid out by then.
//   arabic.ts        exports `arabic: Dictionary`. The build adds it as the second script.
//   tables.ts        the page's own values. No page shares them.
//   compute.ts       pure: inputs to result record. compute.test.ts holds the cases.
//   results.ts, diagrams.ts   from the record to cards, alerts, tables, drawings.
//   style.css        optional: what only this page has.
//
// Ids the frame gives: `results`, `placeholder`, `refusal`, `inputSheet`, `std` (the standards switch); a field `x` has `xRow`, `xUnit`, `xLabel`, `xVal` (slider).
// `voltage-drop-calculator` is the model to copy.

import { html, type Markup, type Piece } from './markup.ts';
import { THEME_NAMES, type ThemeName, themeStyles } from './themes.ts';
import { type Choice, choiceButtons } from './widgets.ts';

export interface CalculatorPage {
  /** The header shows it without the brand. */
  windowTitle: string;
  /** One symbol. */
  logo: string;
  /** The standards the page follows. */
  standards: string;
  /** Where the link to the hub stands. */
  hubLink: 'subtitle' | 'button' | 'none';
  /** The standards switch and the setter it calls; the first entry is chosen. */
  standardSwitch?: { call: string; entries: readonly Choice[] };
  /** The theme at open. */
  theme: ThemeName;
  /** Whether the theme dots have tooltips. */
  dotTips: boolean;
  content: TwoColumns | OneColumn;
  /** Where paper differs from the other pages. */
  print?: { plainCards?: boolean };
}

/** The form on the left, the results on the right; one column at or below `stackAt` px. */
export interface TwoColumns {
  inputs: Markup;
  results: Markup;
  placeholder: { symbol: string; lines: readonly Piece[] };
  /** px */
  inputsWidth: number;
  stackAt: number;
  /** px */
  maxWidth?: number;
}

/** Cards below each other. */
export interface OneColumn {
  cards: Markup;
  maxWidth: number;
}

/** The card with the whole form; Calculate and Reset stand at its foot. */
export function inputsCard(card: {
  icon: string;
  title: string;
  sections: Piece;
  calculate: string;
  reset: string;
}): Markup {
  return html`<section class="card inputs-card"><h2 class="card-title"><span class="icon">${card.icon}</span><span>${card.title}</span></h2><div class="input-sections">${card.sections}</div><button type="button" class="btn-calc" onclick="calculate()">${card.calculate}</button><button type="button" class="btn-reset" onclick="resetForm()">${card.reset}</button></section>`;
}

const HUB = '../index.html';

function header(page: CalculatorPage): Markup {
  const title = page.windowTitle.replace(' — Calvorin', '');
  const back = html`<span class="back"><a class="hub-link" href="${HUB}">← Calvorin</a>\u00a0|\u00a0</span>`;
  const dots = THEME_NAMES.map((theme) => {
    const name = theme[0].toUpperCase() + theme.slice(1);
    const chosen = theme === page.theme;
    return html`<button type="button" class="theme-dot ${theme}${chosen && ' active'}" data-value="${theme}" aria-pressed="${String(chosen)}"${page.dotTips && html` title="${name}"`} onclick="setTheme('${theme}')"><span class="unseen">${name}</span></button>`;
  });
  return html`<header class="header"><div class="brand"><span class="logo">${page.logo}</span><div class="titles"><h1>${title}</h1><p>${page.hubLink === 'subtitle' && back}<span>${page.standards}</span></p></div></div><div class="header-controls">${
    page.hubLink === 'button' && html`<a class="hub-button" href="${HUB}">← Hub</a>`
  }${
    page.standardSwitch &&
    html`<div class="std-switch" id="std" role="group">${choiceButtons(page.standardSwitch.call, page.standardSwitch.entries)}</div>`
  }<div class="theme-picker" id="themes" role="group">${dots}</div></div></header>`;
}

const inputSheet = html`<section class="card input-sheet" id="inputSheet"></section>`;
const refusal = html`<div class="refusal" id="refusal" role="alert" hidden></div>`;

function main(content: CalculatorPage['content']): Markup {
  if ('cards' in content)
    return html`<main class="stack" style="max-width:${content.maxWidth}px">${inputSheet}${content.cards}${refusal}</main>`;
  const { symbol, lines } = content.placeholder;
  return html`<main class="columns" style="max-width:${content.maxWidth ?? 1400}px">${content.inputs}${inputSheet}<div class="results-column">${refusal}<div class="placeholder" id="placeholder"><div class="placeholder-symbol">${symbol}</div>${lines.map((text) => html`<p>${text}</p>`)}</div><div class="results" id="results" hidden>${content.results}</div></div></main>`;
}

/** Styles that follow from the description: media queries cannot read custom properties. */
function ownStyles({ content, print = {} }: CalculatorPage): string {
  const styles: string[] = [];
  if ('inputs' in content) {
    styles.push(`.columns{grid-template-columns:${content.inputsWidth}px minmax(0,1fr)}`);
    // Plain blocks: a grid would measure the form and the results anew for every typed character.
    styles.push(
      `@media (max-width:${content.stackAt}px){.columns{display:block}.inputs-card{margin-bottom:var(--gap)}}`,
    );
  }
  if (!print.plainCards) styles.push('@media print{.card,.metric-card{border:1px solid #ccc}}');
  return styles.join('\n');
}

// A browser that opens the page anew must not fill in the fields: it knows nothing of what buttons chose. The method keeps
// the Enter key from sending the form.
const FORM = '<form autocomplete="off" method="dialog">';

/** The whole document. Scripts are classic ones, so that it runs from a folder. */
export function renderPage(
  page: CalculatorPage,
  styles: readonly string[],
  scripts: readonly string[],
): string {
  // A text "</script" inside a script would end it.
  const script = (code: string) => `<script>${code.replace(/<\/(script)/gi, '<\\/$1')}</script>`;
  return `<!doctype html>
<html lang="en" dir="ltr" data-theme="${page.theme}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${html`${page.windowTitle}`}</title>
<link rel="icon" href="data:,">
<style>
${[themeStyles(), ...styles, ownStyles(page)].join('\n')}
</style>
</head>
<body>
${header(page)}
${FORM}
${main(page.content)}
</form>
${scripts.map(script).join('\n')}
</body>
</html>
`;
}
