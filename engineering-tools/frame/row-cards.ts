// On narrow screens the rows of a wide table become cards, and each cell shows its column's heading.

/** Hands the headings to the style sheet, counted from the last column: a totals row begins with one wide cell. */
export function labelRowCards(): void {
  for (const table of document.querySelectorAll<HTMLTableElement>('.row-cards table')) {
    [...table.rows[0].cells].reverse().forEach((heading, i) => {
      table.style.setProperty(`--heading-${i + 1}`, JSON.stringify(heading.textContent));
    });
  }
}
