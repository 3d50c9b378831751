// Whether markup could run something in the pages of others. The screens clean what they show all the same.

const TAG = /<([a-z][^\s/>]*)((?:"[^"]*"|'[^']*'|[^'">])*)/gi;
const ATTRIBUTE = /([^\s"'=/]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"']+)))?/g;
const ACTIVE = /^(script|iframe|frame|object|embed|applet|meta|base|link)$/i;
const ADDRESS = /^(href|src|action|formaction|data|xlink:href|background|poster)$/i;

/** Browsers read entities in an address, and drop white space and control characters inside its scheme. */
const plainAddress = (value: string) =>
  value
    .replace(/&#x([\da-f]+);?/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
    .replace(/&#(\d+);?/g, (_, code) => String.fromCharCode(Number(code)))
    .replace(/&(tab|newline);/gi, '')
    .replace(/&colon;/gi, ':')
    .replace(/[\s\p{Cc}]/gu, '');

const runsAt = (address: string) => /^(javascript|vbscript|data:text\/html)/i.test(plainAddress(address));

export function isUnsafe(markup: string): boolean {
  for (const [, name, attributes] of markup.matchAll(TAG)) {
    if (ACTIVE.test(name)) return true;
    for (const [, key, a, b, c] of attributes.matchAll(ATTRIBUTE))
      if (/^(on|srcdoc$)/i.test(key) || (ADDRESS.test(key) && runsAt((a ?? b ?? c ?? '').slice(0, 200))))
        return true;
  }
  return false;
}
