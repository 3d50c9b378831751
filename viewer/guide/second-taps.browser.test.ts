/*
 * Registers the shared second-tap checks for a guide on `submittal`.
 */
import { testSecondTaps } from '../../devapp/testing/second-taps.ts';

testSecondTaps('submittal', {
  'a guide': { byHand: true, ready: '.vg-bubble', query: { guides: 'due' }, repeats: /vgStep/ },
});
