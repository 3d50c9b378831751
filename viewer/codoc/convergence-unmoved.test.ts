import { expect, it } from 'vitest';
import { holdMeetings } from './testing/many-meetings.ts';
import { sheetMeeting } from './testing/sheet-meeting.ts';

it('all grids agree with a server that moves no push over the lines of others', async () => {
  await expect(holdMeetings(200, () => sheetMeeting(false))).resolves.toBeUndefined();
}, 300_000);
