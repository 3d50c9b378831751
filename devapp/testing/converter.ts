// For tests that need the stand-in's document converter.
import type { TestContext } from 'vitest';
import { hasConverter } from '../server/office/converter/program.ts';

/** Skips the test, saying why, where it is missing. */
export function needConverter(test: TestContext): void {
  if (!hasConverter())
    test.skip(
      'LibreOffice is missing here: install the Debian packages libreoffice-writer and libreoffice-calc',
    );
}
