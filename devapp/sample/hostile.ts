import type { Project } from './description.ts';

/** What a text of the hostile twin tries to run sets this property of the window. */
export const HOSTILE_RAN = '__hostileTextRan';

const run = `window.${HOSTILE_RAN}=1`;

/** Endings that have broken pages before. */
const ENDINGS = [
  `<img src="x" onerror="${run}">`,
  `"><script>${run}</script>`,
  `' onmouseover='${run}' x='`,
  `javascript:${run}`,
  "$& $1 $` $'",
  '\u202egpj.exe\u2066',
  'half \ud83d',
  'bell\u0007 null\u0000 line\u2028 escape\u001b[31m',
  `${'long'.repeat(1250)}`,
];

/** Texts for people, by the names of their fields. */
const TEXTS = new Set(
  'title titleAr customer site siteAr drawn checked name volts desc maker partNumber use load cable cores note text by bn resolved_by rev function description designation load_name cable_name project_name project_no client revision'.split(
    ' ',
  ),
);

/** Tags stay recognisable and alike everywhere, so that wires still find their devices. */
const tagged = (tag: string) => (tag ? `${tag}<b>&"'` : tag);
const END = /^(-\w+)(:.*)$/;

/** A twin of the project, or of other records, in which every text from outside is hostile. Sizes and places are the same. */
export function hostile<Records extends object = Project>(records: Records): Records {
  let count = 0;
  const change = (value: unknown, field: string): unknown => {
    if (Array.isArray(value)) return value.map((item) => change(item, field));
    if (value && typeof value === 'object') {
      return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, change(inner, key)]));
    }
    if (typeof value !== 'string') return value;
    if (field === 'tag' || field === 'label') return tagged(value);
    if (field === 'k' || field === 'loc') return `${value}"'><i>`;
    if (field === 'from' || field === 'to') {
      return END.test(value)
        ? value.replace(END, (_, tag, pin) => tagged(tag) + pin)
        : `${value} ${ENDINGS[0]}`;
    }
    if (field === 'n' && value) return `${value}<u>`;
    if (field === 'colour' && /^[A-Z]+$/.test(value)) return `${value};"><i>`;
    return TEXTS.has(field) ? `${value} ${ENDINGS[count++ % ENDINGS.length]}` : value;
  };
  return change(records, '') as Records;
}
