// A harmless copy of an SVG file. To be measured it must stand in the page, where it may run nothing and fetch nothing.

const SVG = 'http://www.w3.org/2000/svg';

export const DRAWN = ['line', 'rect', 'circle', 'ellipse', 'polyline', 'polygon', 'path', 'text'];

/** What lies inside these is not part of the picture by itself. */
export const DEFINITIONS = ['defs', 'clipPath', 'mask', 'symbol', 'marker'];

/** Any other element becomes a plain group, which does nothing. */
const KEPT = new Set(['svg', 'style', ...DRAWN, ...DEFINITIONS]);
const LEFT_OUT = new Set(['script', 'foreignObject']);

/** CSS may spell any letter of "url" as an escape. Other escapes stay, closed so that no letter joins them. */
function spelledOut(css: string): string {
  return css.replace(/\\(?:([0-9a-f]{1,6})\s?|(.))/gis, (escaped, hex?: string, plain?: string) => {
    const sign = plain ?? String.fromCodePoint(Math.min(Number.parseInt(hex ?? '', 16), 0x80));
    if (/[a-z-]/i.test(sign)) return sign;
    return hex ? `\\${hex} ` : escaped;
  });
}

/** A style sheet or an attribute's value without its addresses. A gradient gives no colour anyway, so it goes too. */
export function withoutAddresses(css: string): string {
  return spelledOut(css)
    .replace(/(?:url|src|image|image-set)\([^)]*[^;}!]*/gi, ' none ')
    .replace(/@import[^;]*;?/gi, ' ');
}

/** The copy stands in a shadow root: there ":root" would match nothing, and ":host" an element of the page. */
const scopedToCopy = (css: string) =>
  css.replace(/:host/gi, '.no-host').replace(/:root\b/gi, ':is(:host > svg)');

function copyOf(source: Element, name: string): SVGElement {
  const copy = document.createElementNS(SVG, name);
  for (const { name: attribute, value } of source.attributes)
    if (/^[a-z][\w-]*$/i.test(attribute) && !/^(on|href$|src$)/i.test(attribute))
      copy.setAttribute(attribute, withoutAddresses(value));
  if (name === 'style') {
    copy.textContent = scopedToCopy(withoutAddresses(source.textContent ?? ''));
    return copy;
  }
  // What is not laid out has no transform to ask for.
  copy.style.setProperty('display', 'inline', 'important');
  for (const child of source.childNodes) {
    if (child instanceof Text) copy.append(child.data);
    else if (
      child instanceof Element &&
      [SVG, null].includes(child.namespaceURI) &&
      !LEFT_OUT.has(child.localName)
    )
      copy.append(copyOf(child, KEPT.has(child.localName) ? child.localName : 'g'));
  }
  return copy;
}

/** Null when the text is no SVG document. */
export function harmlessSvg(text: string): SVGSVGElement | null {
  const parsed = new DOMParser().parseFromString(text, 'image/svg+xml');
  const root = parsed.documentElement;
  if (root?.localName.toLowerCase() !== 'svg' || parsed.querySelector('parsererror')) return null;
  return copyOf(root, 'svg') as SVGSVGElement;
}
