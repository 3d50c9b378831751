// The sheet that asks for a page number.
import { html } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { sheet } from '../base/sheet.ts';
import { t } from '../base/texts.ts';
import { S } from '../state.ts';
import { scrollToPage } from './navigation.ts';
import { curPage } from './view.ts';

/** Asks for a page and goes there. Nothing before the document has pages. */
export function openGoto(): void {
  if (!S.numPages) return;
  const page = curPage();
  const go = (event: SubmitEvent) => {
    // Without this the browser would submit the form itself and load the screen anew.
    event.preventDefault();
    const n = Number.parseInt(new FormData(event.target as HTMLFormElement).get('page') as string, 10);
    // Put this way round, the test also refuses the NaN of an empty field, and the sheet stays
    // open. With `novalidate` a number past the end arrives too; `scrollToPage` brings it down to
    // the last page.
    if (!(n >= 1)) return;
    sheet.close();
    scrollToPage(n);
  };
  sheet.open({
    kind: 'goto',
    focus: 'input',
    view: () => ({
      title: t('Go to page'),
      sub: ltr(`1 – ${S.numPages}`),
      body: html`<form class="goto" novalidate @submit=${go}>
        <label class="field"><input name="page" type="number" inputmode="numeric" min="1" max=${S.numPages} value=${page} aria-label=${t('Page')}></label>
        <button class="key main">${t('Go')}</button></form>`,
    }),
    // With the number selected, the first digit typed replaces it.
    onOpen: (element) => element.querySelector('input')!.select(),
  });
}
