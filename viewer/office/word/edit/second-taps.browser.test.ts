import { untilSettled } from '../../../../devapp/testing/office-page.ts';
import { testSecondTaps } from '../../../../devapp/testing/second-taps.ts';

testSecondTaps('office', {
  'document editor': {
    ready: 'iframe.oframe',
    begin: untilSettled,
    query: { mode: 'edit' },
    // The rich-text editor's own menus; two of their entries open a dialog.
    skips: /^tox-menu.* > (?!Special character|Find)/,
    repeats: /a=(zin|zout|fnext|fprev)|mceName=(undo|redo|indent|outdent)/,
  },
});
