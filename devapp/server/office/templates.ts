// What new documents start from: a blank document or workbook, a letter on the letterhead, a price sheet.
import type { OfficeActions } from '../../../viewer/office/actions.ts';
import { COMPANY } from '../../sample/office/prices.ts';
import { blankWorkbook, emptyPriceSheet } from '../../sample/office/workbooks.ts';
import { siteTime } from '../done-list.ts';
import { refuse, type Service } from '../types.ts';
import { A4 } from './converter/package.ts';
import { hold } from './store.ts';

/**
 * Answers the one action that gives a new document its name and starting content, in English or
 * Arabic. Workbooks are made as bytes and put on hold, so their answer carries an address to read
 * them from. Documents go back directly as HTML with their style, page and direction. Both take
 * their file name from this table, by language and then by kind.
 */
const WORDS = {
  en: {
    names: {
      word: 'New document.docx',
      letter: 'Letter.docx',
      sheet: 'New workbook.xlsx',
      boq: 'Price sheet.xlsx',
    },
    date: 'Date:',
    to: 'To:',
    subject: 'Subject:',
    greeting: 'Dear Sir or Madam,',
    closing: 'Yours faithfully,',
    page: 'Page',
  },
  ar: {
    names: { word: 'مستند جديد.docx', letter: 'خطاب.docx', sheet: 'مصنف جديد.xlsx', boq: 'جدول أسعار.xlsx' },
    date: 'التاريخ:',
    to: 'السادة:',
    subject: 'الموضوع:',
    greeting: 'تحية طيبة وبعد،',
    closing: 'وتفضلوا بقبول فائق الاحترام،',
    page: 'صفحة',
  },
};

/**
 * Puts the company's name and address in a header block and the page number in a footer block. In
 * Arabic the date follows a left-to-right mark, so that its groups of digits keep their order in a
 * right-to-left line.
 */
function letterHtml(language: keyof typeof WORDS, date: string): string {
  const words = WORDS[language];
  const { name, address } = COMPANY[language];
  return [
    `<div title="header"><p style="color:#1f4e79"><span style="font-size:16pt"><b>${name}</b></span><br>${address}</p></div>`,
    // A Word file keeps no direction of a span, only the mark.
    `<p><b>${words.date}</b> ${language === 'ar' ? '\u200e' : ''}${date}</p>`,
    `<p><b>${words.to}</b>&nbsp;</p>`,
    `<p><b>${words.subject}</b>&nbsp;</p>`,
    `<p>${words.greeting}</p><p>&nbsp;</p><p>${words.closing}</p>`,
    `<div title="footer"><p style="text-align:center">${words.page} <sdfield type="PAGE" subtype="RANDOM" format="PAGE">1</sdfield></p></div>`,
  ].join('');
}

export const actions: Service<Pick<OfficeActions, 'template'>> = {
  async template({ kind, lang }, ctx) {
    if (!ctx.person.can('edit-documents'))
      return refuse(
        'forbidden',
        'You may not make new documents.',
        'ليست لديك صلاحية إنشاء مستندات جديدة.',
        403,
      );
    // Any language other than 'ar' gets the English texts.
    const language = lang === 'ar' ? 'ar' : 'en';
    const name = WORDS[language].names[kind];
    // Only the workbook kinds return here, with a `url` and no HTML.
    if (kind === 'sheet' || kind === 'boq')
      return { name, url: hold(ctx, await (kind === 'boq' ? emptyPriceSheet : blankWorkbook)(language)) };
    // A 'word' document starts with empty HTML. The letter's date is the first ten characters of
    // the site's time, such as 2026-11-12 from 2026-11-12T09:30:00.
    return {
      name,
      html: kind === 'letter' ? letterHtml(language, siteTime(ctx.now()).slice(0, 10)) : '',
      css: 'p{margin:0 0 0.08in;line-height:115%}',
      page: A4,
      ...(language === 'ar' ? { dir: 'rtl', lang: 'ar' } : { dir: 'ltr', lang: 'en-US' }),
    };
  },
};
