// PDF programs of other makers judge the files that we write.
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished, type TestContext } from 'vitest';

/** The path of a file for them to read, removed when the test ends. Skips the test where they are missing. */
export function fileForOthers(test: TestContext): string {
  const missing = ['qpdf', 'pdftotext', 'pdftoppm'].some((name) => spawnSync(name, ['--version']).error);
  if (missing)
    test.skip('other PDF programs are missing here: install the Debian packages qpdf and poppler-utils');
  const folder = mkdtempSync(join(tmpdir(), 'written-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return join(folder, 'copy.pdf');
}
