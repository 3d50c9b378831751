// PDF files written out by hand, for the oddities that no library writes.

/** Objects by number and generation ("4 0"); null frees one. Object 1 is the catalog. */
type Section = Record<string, string | null>;

export const stream = (data: string, entries = ''): string =>
  `<< ${entries} /Length ${data.length} >>\nstream\n${data}\nendstream`;

/** A file, one character for each byte. Every section after the first is an incremental update. */
export function handMadePdf(...sections: Section[]): string {
  const size = 1 + Math.max(...sections.flatMap(Object.keys).map((key) => Number.parseInt(key, 10)));
  let file = '%PDF-1.7\n';
  let previous = '';
  for (const section of sections) {
    let table = 'xref\n0 1\n0000000000 65535 f \n';
    for (const [key, object] of Object.entries(section)) {
      const [number, generation] = key.split(' ');
      const offset = String(object ? file.length : 0).padStart(10, '0');
      table += `${number} 1\n${offset} ${generation.padStart(5, '0')} ${object ? 'n' : 'f'} \n`;
      if (object) file += `${key} obj\n${object}\nendobj\n`;
    }
    const start = file.length;
    file += `${table}trailer\n<< /Size ${size} /Root 1 0 R ${previous} >>\nstartxref\n${start}\n%%EOF\n`;
    previous = `/Prev ${start}`;
  }
  return file;
}
