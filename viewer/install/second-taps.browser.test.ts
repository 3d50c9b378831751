/*
 * Runs the shared second-tap checks on this screen as a technician.
 */
import { testSecondTaps } from '../../devapp/testing/second-taps.ts';

testSecondTaps('install', {
  technician: {
    role: 'technician',
    ready: '[data-done]',
    repeats: /go=|a=next|a=skip|[pd]t=(in|out)|mk=undo/,
  },
});
