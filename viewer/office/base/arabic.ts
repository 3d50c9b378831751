// The screen's Arabic, by the English wording.

export const AR_WORDS: Record<string, string> = {
  Untitled: 'بدون عنوان',
};
