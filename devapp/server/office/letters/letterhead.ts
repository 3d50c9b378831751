// A letter of the register, and how it is laid into its letterhead as one HTML page for the converter.
import { createCanvas } from '@napi-rs/canvas';
import { esc } from '../../../../viewer/kit/markup.ts';
import type { LetterDetails, LetterIdentity, WordHtml } from '../../../../viewer/office/actions.ts';
import { type Direction, directionOf, ltrStrongDir } from '../../../../viewer/office/letters/directions.ts';
import { ltrDateText } from '../../../../viewer/office/letters/letter.ts';
import { TEMPLATES } from '../../../sample/office/letters.ts';
import { COMPANY } from '../../../sample/office/prices.ts';

/** What is fixed when a number is reserved. */
interface Reservation {
  id: number;
  number: number;
  signer: string;
  /** YYYY-MM-DD. */
  date: string;
}

export interface Letter extends Reservation {
  /** A released letter's number is free again; a void one keeps it. */
  state: 'reserved' | 'saved' | 'released' | 'void';
  details: LetterDetails;
  body: string;
  /** The whole document of an older letter, which was not made from a template. */
  doc?: WordHtml;
}

export const initialsOf = (name: string): string =>
  name
    .split(' ')
    .map((word) => word.charAt(0))
    .join('');

export const refOf = ({ number, date }: Reservation): string =>
  `VG/${date.slice(2, 4)}/${String(number).padStart(4, '0')}`;

export const identityOf = (letter: Reservation): LetterIdentity => ({
  letter_id: letter.id,
  ref: refOf(letter),
  file_name: `${refOf(letter).replaceAll('/', '-')}.doc`,
  date_text: ltrDateText(letter.date),
  signer_name: letter.signer,
  initials: initialsOf(letter.signer),
});

const WORDS = {
  en: {
    ref: 'Our Ref',
    date: 'Date',
    yourRef: 'Your Ref',
    tel: 'Tel.',
    fax: 'Fax',
    attn: 'Attn',
    subject: 'Subject',
    attachments: 'Attachments',
    page: 'Page',
  },
  ar: {
    ref: 'مرجعنا',
    date: 'التاريخ',
    yourRef: 'مرجعكم',
    tel: 'هاتف',
    fax: 'فاكس',
    attn: 'عناية',
    subject: 'الموضوع',
    attachments: 'المرفقات',
    page: 'صفحة',
  },
};

/** A flourish that is the same for the same name. */
function signatureOf(name: string): string {
  const canvas = createCanvas(450, 150);
  const pen = canvas.getContext('2d');
  Object.assign(pen, { strokeStyle: '#1b3a8c', lineWidth: 4, lineCap: 'round' });
  pen.moveTo(30, 110);
  [...name.padEnd(8, name)].slice(0, 8).forEach((letter, i) => {
    const x = 30 + i * 46;
    const height = 40 + (letter.codePointAt(0)! % 7) * 16;
    pen.bezierCurveTo(x + 80, 110 - height, x - 20, 110 - height, x + 46, 110 - i * 3);
  });
  pen.quadraticCurveTo(250, 150, 15, 130);
  pen.stroke();
  return `<img src="${canvas.toDataURL('image/png')}" width="150" height="50" alt="">`;
}

function letterhead(compact: boolean): string {
  const { en, ar } = COMPANY;
  const line = (dir: string, size: number, text: string) =>
    `<p dir="${dir}" style="text-align:center"><span style="color:#1f4e79;font-size:${size}pt">${text}</span></p>`;
  if (compact) return line('ltr', 14, `<b>${en.name} · ${ar.name}</b>`);
  return (
    line('rtl', 22, `<b>${ar.name}</b>`) +
    line('ltr', 20, `<b>${en.name}</b>`) +
    line('rtl', 10, ar.address) +
    line('ltr', 10, en.address)
  );
}

/** A typed text that keeps its own order inside a line of the other direction. The converter knows no isolates. */
function embedded(text: string, line: Direction): string {
  const own = ltrStrongDir(text) || 'ltr';
  return own === line ? esc(text) : `${own === 'rtl' ? '\u202b' : '\u202a'}${esc(text)}\u202c`;
}

export function laidOut(letter: Letter): WordHtml {
  if (letter.doc) return letter.doc;
  const { details } = letter;
  const lang = details.lang === 'ar' ? 'ar' : 'en';
  const dir = directionOf(lang);
  const words = WORDS[lang];
  const { id, page } = TEMPLATES.find(({ id }) => id === details.template_id) ?? TEMPLATES[0];
  const { ref, date_text } = identityOf(letter);
  const plain = (text: string) => (text ? `<p>${embedded(text, dir)}</p>` : '');
  const bold = (text: string) => (text ? `<p><b>${embedded(text, dir)}</b></p>` : '');
  const labelled = (label: string, text: string) =>
    text ? `<p><b>${label}:</b> ${embedded(text, dir)}</p>` : '';
  const blocks = [
    labelled(words.ref, ref) + labelled(words.date, date_text) + labelled(words.yourRef, details.your_ref),
    bold(details.to_name) +
      details.to_lines.split('\n').map(plain).join('') +
      labelled(words.tel, details.tel) +
      labelled(words.fax, details.fax) +
      labelled(words.attn, details.attn),
    labelled(words.subject, details.subject) + plain(details.sub_subject),
    letter.body,
    `<p>${details.sign ? signatureOf(letter.signer) : '&nbsp;'}</p>${bold(details.sign_title)}`,
    labelled(words.attachments, details.attachments),
  ];
  const pageNumber = '<sdfield type="PAGE" subtype="RANDOM" format="PAGE">1</sdfield>';
  const font = `font-family: "Times New Roman"; font-size: ${lang === 'ar' ? 14 : 12}pt`;
  return {
    html: `<div title="header">${letterhead(id === 2)}</div>${blocks.filter(Boolean).join('<p>&nbsp;</p>')}
<div title="footer"><p style="text-align:center"><span style="font-size:9pt">${words.page} ${pageNumber}</span></p></div>`,
    // The converter takes a space of 0 for none given, and puts in its own.
    css: `body { ${font} }\np { margin-top: 0; margin-bottom: 0.05pt; line-height: 100%; ${font} }`,
    dir,
    lang,
    page,
  };
}
