// Makes the names of a workbook's sheets such as a file may hold.

const MOST_CHARACTERS = 31;
const FORBIDDEN = /[\\/?*[\]:\p{Cc}]|^'|'$/gu;

const cut = (name: string, length: number) => name.slice(0, length).replace(/[\ud800-\udbff]$/, '');

/**
 * Names that a file may hold, no two alike and none of those `taken` by chart sheets. A name that is `kept` from the
 * file is not trimmed: texts such as INDIRECT's may spell it.
 */
export function validNames(
  names: readonly string[],
  taken: readonly string[] = [],
  kept: readonly string[] = [],
): string[] {
  const used = new Set(taken.map((name) => name.toLowerCase()));
  return names.map((given, i) => {
    const allowed = cut((given ?? '').replace(FORBIDDEN, ' '), MOST_CHARACTERS);
    const isKept = allowed === given && kept.includes(given);
    const base = (isKept ? allowed : allowed.replace(/^[\s']+|[\s']+$/g, '')) || `Sheet${i + 1}`;
    let name = base;
    for (let n = i + 1; used.has(name.toLowerCase()); n++)
      name = `${cut(base, Math.min(28, MOST_CHARACTERS - 1 - String(n).length))} ${n}`;
    used.add(name.toLowerCase());
    return name;
  });
}
