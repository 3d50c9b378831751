import { expect, test } from 'vitest';
import { imbalanceOf } from './content.ts';

test.each([
  ['q 2 0 0 2 0 0 cm Q', '', []],
  ['q\nq\r2 0 0 2 0 0 cm Q q', 'Q Q', []],
  ['Q q', 'Q', [0]],
  ['q Q Q 1 g Q', '', [4, 10]],
  ['q/Im0 Do q[(a)]TJ', 'Q Q', []],
  ['/q gs % q q\n/ID BMC q', 'EMC Q', []],
  ['( q (nested) q \\) q \\\\)Tj q', 'Q', []],
  ['q BI /W 4 /H 1 ID ( Q EIx q EI \x80\nEI Q q', 'Q', []],
  ['q BI /F [/A85 /Fl] ID 9jEI\n(qo^Bl~> EI Q', '', []],
  ['q /OC <</A 1>> BDC BT [(a (b', ')) ] ET EMC Q', []],
  ['BT <41', '> ET', []],
])('%j is closed by %j', (content, closing, surplus) => {
  expect(imbalanceOf(Buffer.from(content, 'latin1'))).toMatchObject({ closing, surplus });
});
