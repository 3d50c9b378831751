// What can go wrong between a page and the app. The start page and tests choose one; every later call suffers it.
import { refuse } from './types.ts';

export const troubles = {
  offline: 'No network: the app has only what it keeps on the phone',
  lost: 'The server acts, but its answer is lost',
  network: 'The server acts, but the connection breaks before its answer',
  slow: 'Each answer takes 2 seconds',
  late: 'Every second answer comes 5 seconds late, after younger ones',
  fail: 'The server refuses everything',
  twice: 'Each answer comes twice',
  html: 'The server acts, but a web page comes in place of its answer',
  empty: 'The server acts, but its answer is empty',
  status: 'The server acts, but of its answer only the status 502 comes',
  silent: 'No answer ever comes',
} as const;

export type Trouble = keyof typeof troubles;

export interface Delivery {
  /** Milliseconds to wait before the answer goes out. */
  delay: number;
  /** What is sent to the page, one after the other. */
  replies: unknown[];
}

export const connectionBroke = () =>
  refuse(
    'network',
    'The connection broke before the server answered.',
    'انقطع الاتصال قبل أن يردّ الخادم.',
    0,
  );

/** How a service's answer reaches the page under the trouble. `count` numbers the room's calls. */
export function deliver(trouble: string, answer: unknown, count: number): Delivery {
  switch (trouble) {
    case 'slow':
      return { delay: 2000, replies: [answer] };
    case 'late':
      return { delay: count % 2 === 1 ? 5000 : 0, replies: [answer] };
    case 'lost':
      return {
        delay: 0,
        replies: [
          refuse('timeout', 'The server did not answer in time.', 'لم يردّ الخادم في الوقت المحدد.', 0),
        ],
      };
    case 'network':
      return {
        delay: 0,
        replies: [connectionBroke()],
      };
    case 'twice':
      return { delay: 0, replies: [answer, answer] };
    case 'html':
      return { delay: 0, replies: ['<!doctype html><title>502 Bad Gateway</title><h1>502 Bad Gateway</h1>'] };
    case 'empty':
      return { delay: 0, replies: [{ ok: false }] };
    case 'status':
      return { delay: 0, replies: [{ ok: false, status: 502 }] };
    case 'silent':
      return { delay: 0, replies: [] };
    default:
      return { delay: 0, replies: [answer] };
  }
}
