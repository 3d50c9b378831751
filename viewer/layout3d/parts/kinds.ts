import { t } from '../shell/texts.ts';

/** What a part is called that has no tag, by its kind. */
const KIND_WORD: Readonly<Record<string, string>> = {
  enclosure: 'Enclosure part',
  door: 'Door',
  plate: 'Mounting plate',
  rail: 'Mounting rail',
  duct: 'Cable duct',
  copper: 'Copper',
  device: 'Device',
  drilling: 'Drilling',
  other: 'Part',
};

/** The kind's word in English. */
export const kindEnglish = (kind = ''): string => (Object.hasOwn(KIND_WORD, kind) ? KIND_WORD[kind] : 'Part');

/** The kind's word in the user's language. */
export const kindWord = (kind?: string): string => t(kindEnglish(kind));
