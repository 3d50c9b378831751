// How a device tag is recognised among the words of a drawing page.

/** The form in which printed words are compared: " 1,5" matches "1.5", "rd" matches "RD". */
export function upT(text: unknown): string {
  return String(text ?? '')
    .trim()
    .toUpperCase()
    .replaceAll(',', '.');
}

/** Whether a word prints the tag: -K12 stands as -K12, K12 or +-K12, but +F2-K12 is another device. */
export function isTag(word: unknown, tag: unknown): boolean {
  const printed = upT(word);
  const wanted = upT(tag);
  if (!printed || !wanted) return false;
  if (printed === wanted || `-${printed}` === wanted) return true;
  return printed.endsWith(`=${wanted}`) || printed.endsWith(`+${wanted}`);
}
