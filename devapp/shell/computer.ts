// Asks the app's server as somebody at a computer does, past any screen.
import type { BridgeResult } from '../../viewer/bridge/contract.ts';
import { packet } from '../packet.ts';

type Call = <Answer extends object>(
  action: string,
  ask: object,
  base64?: string,
) => Promise<BridgeResult<Answer>>;

/** `person` holds what a page's address would: the room, and who it is. */
export const callsOf = (origin: string, person: Record<string, string>): Call =>
  async function call(action, ask, base64) {
    const query = new URLSearchParams({ ...person, screen: 'office', action });
    const body = packet(ask, new Map(base64 === undefined ? [] : [['file', [base64]]]));
    const lines = await (await fetch(`${origin}/app/call?${query}`, { method: 'POST', body })).text();
    return JSON.parse(lines.trim().split('\n').at(-1)!).reply;
  };
