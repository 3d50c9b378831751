import { html } from '../../../kit/markup.ts';

/** One line that tells what is being waited for. */
export const reading = (text: string) => html`<p class="waits" role="status"><i class="ring"></i>${text}</p>`;
