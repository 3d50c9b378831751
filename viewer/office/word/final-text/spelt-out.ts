// What a word processor shows and no text of the document says: it is written into the text.

// No search runs past the next of its kind: a broken file of many beginnings would stop the page for minutes.
const FORM_FIELD = /<([\w.-]+:|)fldChar\s[^<>]*>\s*<\1ffData>(?:(?!ffData>).)*?<\/\1ffData>/gs;

/** What a form's tick boxes and lists show, before the field. */
const withFormValues = (xml: string): string =>
  xml.replace(FORM_FIELD, (field: string, prefix: string) => {
    const values = (name: string) =>
      [...field.matchAll(new RegExp(`<${prefix}${name}(?=[\\s/>])(?:[^<>]*?val="([^"]*)")?`, 'g'))].map(
        ([, value = '1']) => value,
      );
    const [isTicked = '0'] = [...values('checked'), ...values('default')];
    const [chosen = '0'] = [...values('result'), ...values('default')];
    const box = /^(0|false|off)$/.test(isTicked) ? '☐' : '☒';
    const text = values('checkBox').length > 0 ? box : values('listEntry')[Number(chosen)];
    return text ? `<${prefix}t>${text}</${prefix}t>${field}` : field;
  });

const DIRECTION = /<(\/?)([\w.-]+:|)(dir|bdo)\b([^<>]*)>/g;
const DIRECTION_MARKS = { dir: { ltr: '\u202a', rtl: '\u202b' }, bdo: { ltr: '\u202d', rtl: '\u202e' } };
const END_OF_DIRECTION = '\u202c';

/** Elements that give some words a direction of their own, as the characters that do the same. */
const withDirectionMarks = (xml: string): string =>
  xml.replace(DIRECTION, (_, slash: string, w: string, name: 'dir' | 'bdo', attributes: string) => {
    if (attributes.endsWith('/')) return '';
    const direction = /val="rtl"/i.test(attributes) ? 'rtl' : 'ltr';
    return `<${w}r><${w}t>${slash ? END_OF_DIRECTION : DIRECTION_MARKS[name][direction]}</${w}t></${w}r>`;
  });

export const speltOut = (part: string): string => withDirectionMarks(withFormValues(part));
