import { testSecondTaps } from '../../devapp/testing/second-taps.ts';

testSecondTaps('wiring', {
  technician: { role: 'technician', ready: '[data-done]', repeats: /go=|pgo=|t=in|t=out|mk=undo/ },
});
