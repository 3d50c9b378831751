import { expect, it } from 'vitest';
import { holdMeetings } from '../../devapp/testing/live/many-meetings.ts';
import { sheetMeeting } from '../../devapp/testing/live/sheet-meeting.ts';

it('all grids agree with a server that moves no push over the lines of others', async () => {
  await expect(holdMeetings(200, () => sheetMeeting({ moves: false }))).resolves.toBeUndefined();
}, 300_000);
