// What the screen loads on first use, and the lists that several of its parts go by.

export const OED = {
  /** Addresses from the page's own folder. */
  tiny: 'vendor/oed/editor/',
  tinyAr: 'vendor/oed/editor/langs/ar.js',
  zipLib: 'vendor/oed/jszip.min.js',
  docxLib: 'vendor/oed/docx-preview.min.js',
  /** The live editing engine. */
  codoc: 'vendor/codoc/codoc.js',
  /** A cell may name its font by the place in this list. */
  fonts: [
    'Calibri',
    'Arial',
    'Times New Roman',
    'Tahoma',
    'Verdana',
    'Cambria',
    'Segoe UI',
    'Courier New',
    'Georgia',
    'Simplified Arabic',
    'Traditional Arabic',
  ],
  word: ['docx', 'doc', 'odt', 'rtf'],
  sheet: ['xlsx', 'xlsm', 'xls', 'ods', 'csv'],
  /** How long the editor and its frame may take to load. */
  loadMs: 90_000,
};
