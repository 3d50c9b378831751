/*
 * Runs the shared second-tap test on three ways of opening the same export: as it is, as pictures
 * for a document and wire by wire.
 */
import { testSecondTaps } from '../../devapp/testing/second-taps.ts';

/** The export of MCC-1. */
const show = 52081;

testSecondTaps('layout3d', {
  'a part': {
    ready: '[data-view="iso"][aria-pressed="true"]',
    query: { show },
    begin: (page) => page.touchscreen.tap(200, 540),
  },
  'pictures for a document': { byHand: true, ready: '#capbar', query: { show, capture: 1 } },
  'wire by wire': {
    byHand: true,
    ready: '.wr3-card',
    query: { show, route: 'all' },
    repeats: /wr=(prev|next)/,
  },
});
