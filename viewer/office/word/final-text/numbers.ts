// Numbers of lists as a word processor writes them.

const LATIN = 'abcdefghijklmnopqrstuvwxyz';
const ALPHABET = 'أبتثجحخدذرزسشصضطظعغفقكلمنهوي';
const ABJAD = 'أبجدهوزحطيكلمنسعفصقرشتثخذضظغ';

const ROMAN = Object.entries({
  m: 1000,
  cm: 900,
  d: 500,
  cd: 400,
  c: 100,
  xc: 90,
  l: 50,
  xl: 40,
  x: 10,
  ix: 9,
  v: 5,
  iv: 4,
  i: 1,
});

/** After the last letter they come twice, then three times. */
const lettered = (letters: string) => (n: number) =>
  n > 0 ? letters[(n - 1) % letters.length].repeat(Math.ceil(n / letters.length)) : '';

function roman(n: number): string {
  let [text, left] = ['', n];
  for (const [sign, value] of ROMAN) for (; left >= value; left -= value) text += sign;
  return text;
}

/** By the name of the format. A list with any other is left to the reader. */
export const FORMATS: ReadonlyMap<string, (n: number) => string> = new Map(
  Object.entries({
    decimal: String,
    decimalZero: (n: number) => String(n).padStart(2, '0'),
    lowerLetter: lettered(LATIN),
    upperLetter: lettered(LATIN.toUpperCase()),
    lowerRoman: roman,
    upperRoman: (n: number) => roman(n).toUpperCase(),
    arabicAlpha: lettered(ALPHABET),
    arabicAbjad: lettered(ABJAD),
    none: () => '',
    bullet: () => '',
  }),
);
