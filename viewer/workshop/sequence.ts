// Answers cross taps and each other. Requests and changes take a sequence number, which tells later what came first.

let last = 0;

/** Greater than every number given out before. */
export const nextSequence = (): number => ++last;
