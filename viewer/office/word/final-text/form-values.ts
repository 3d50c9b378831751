// What a form's tick boxes and lists show. No text of the document says it: a word processor works it out.

const FORM_FIELD = /<([\w.-]+:|)fldChar\s[^>]*>\s*<\1ffData>.*?<\/\1ffData>/gs;

/** Writes it as a text before each such field of a part. */
export const withFormValues = (xml: string): string =>
  xml.replace(FORM_FIELD, (field: string, prefix: string) => {
    const values = (name: string) =>
      [...field.matchAll(new RegExp(`<${prefix}${name}(?=[\\s/>])(?:[^>]*?val="([^"]*)")?`, 'g'))].map(
        ([, value = '1']) => value,
      );
    const [isTicked = '0'] = [...values('checked'), ...values('default')];
    const [chosen = '0'] = [...values('result'), ...values('default')];
    const box = /^(0|false|off)$/.test(isTicked) ? '☐' : '☒';
    const text = values('checkBox').length > 0 ? box : values('listEntry')[Number(chosen)];
    return text ? `<${prefix}t>${text}</${prefix}t>${field}` : field;
  });
