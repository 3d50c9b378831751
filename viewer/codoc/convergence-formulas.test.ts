import { expect, it } from 'vitest';
import { holdMeetings } from '../../devapp/testing/live/many-meetings.ts';
import { formulaMeeting } from '../../devapp/testing/live/sheet-meeting.ts';

it('formulas read the same cells whoever moves their lines', async () => {
  await expect(holdMeetings(200, formulaMeeting)).resolves.toBeUndefined();
}, 300_000);
