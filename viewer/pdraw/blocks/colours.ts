// Colour texts as symbols store them and as colour pickers take them.
import { str } from '../base/values.ts';

/** "#rrggbb" for a colour in hexadecimal or rgb() form; empty for any other. A short hexadecimal form stays short. */
export function rgbHex(v: unknown): string {
  const text = str(v).trim();
  if (/^#[0-9a-f]{3,8}$/i.test(text)) return text.slice(0, 7);
  const channels = /rgba?\(\s*(\d+)[\s,]+(\d+)[\s,]+(\d+)(?![\d.%])/i.exec(text)?.slice(1);
  return channels ? `#${channels.map((value) => `0${Number(value).toString(16)}`.slice(-2)).join('')}` : '';
}

/** A picker takes six digits only. */
export function pickerColour(colour: unknown, otherwise: string): string {
  const hex = rgbHex(colour).toLowerCase();
  if (hex.length === 4) return hex.replace(/\w/g, '$&$&');
  return hex.length === 7 ? hex : otherwise;
}
