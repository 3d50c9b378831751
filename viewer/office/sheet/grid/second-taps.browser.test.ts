/*
 * Registers the shared second-tap test for one page, the workbook editor opened in edit mode.
 */
import { untilSettled } from '../../../../devapp/testing/office-page.ts';
import { testSecondTaps } from '../../../../devapp/testing/second-taps.ts';

// In `repeats`, `^` binds only the first group: "Undo" must begin the text, "Move left" may stand
// anywhere.
testSecondTaps('office', {
  'workbook editor': {
    ready: '#bar .key',
    begin: untilSettled,
    query: { doc: 'prices', mode: 'edit' },
    repeats: /^(Undo|Redo|Next|Previous|Fewer dec|More dec)|Move (left|right)|a=l?z(in|out)/,
  },
});
