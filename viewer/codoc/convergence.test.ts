import { expect, it } from 'vitest';
import { holdMeetings, MEETINGS_TIME } from '../../devapp/testing/live/many-meetings.ts';
import { formulaMeeting, sheetMeeting } from '../../devapp/testing/live/sheet-meeting.ts';
import { wordMeeting } from '../../devapp/testing/live/word-meeting.ts';

// As many as find each fault that they once found, and not many more: every test run waits for them.
it.each([
  [
    'everybody ends with the same letter, and without a word only where somebody took it out',
    200,
    wordMeeting,
  ],
  [
    'all letters agree with a server that minds no text that a push did not know of',
    20,
    () => wordMeeting(false),
  ],
  ['everybody ends with the same workbook, with each text where it was typed', 100, () => sheetMeeting({})],
  [
    'who types in an open cell while others sort writes beside no other item',
    40,
    () => sheetMeeting({ sorts: true }),
  ],
  [
    'all grids agree with a server that moves no push over the lines of others',
    30,
    () => sheetMeeting({ moves: false }),
  ],
  ['formulas read the same cells whoever moves their lines', 40, formulaMeeting],
] as const)(
  '%s',
  async (_, usual, meeting) => {
    await expect(holdMeetings(usual, () => meeting())).resolves.toBeUndefined();
  },
  MEETINGS_TIME,
);
