import { expect, it } from 'vitest';
import { holdMeetings } from '../../devapp/testing/live/many-meetings.ts';
import { sheetMeeting } from '../../devapp/testing/live/sheet-meeting.ts';
import { wordMeeting } from '../../devapp/testing/live/word-meeting.ts';

it('all grids agree with a server that moves no push over the lines of others', async () => {
  await expect(holdMeetings(200, () => sheetMeeting({ moves: false }))).resolves.toBeUndefined();
}, 300_000);

it('all letters agree with a server that minds no text that a push did not know of', async () => {
  await expect(holdMeetings(100, () => wordMeeting(false))).resolves.toBeUndefined();
}, 300_000);
