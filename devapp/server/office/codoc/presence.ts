// Who is in a document right now, and which paragraphs somebody is writing in.
import type { Lease, Leases, PresenceEntry } from '../../../../viewer/codoc/records.ts';
import type { Person } from '../../../../viewer/codoc/service.ts';
import { type LiveDocument, seconds } from './document.ts';

/** How long a window that no longer asks is still shown. A page in the background asks every 8 s. */
const GONE_AFTER_MS = 20_000;
const LEASE_S = 6;

const inForce = ({ until }: Lease, now: number) => until * 1000 > now;

/** Whoever else is writing in the block. */
export function heldBy(doc: LiveDocument, block: string, client: string, now: number): Lease | undefined {
  const lease = doc.leases.get(block);
  return lease && lease.client !== client && inForce(lease, now) ? lease : undefined;
}

/** Gives the block to a window that writes in it, or leaves it to whoever holds it. */
export function hold(
  doc: LiveDocument,
  block: string,
  { client, eid, name }: Person & { client: string },
  now: number,
): void {
  if (!heldBy(doc, block, client, now))
    doc.leases.set(block, { client, eid, name, until: seconds(now) + LEASE_S });
}

export function leasesOf(doc: LiveDocument, now: number): Leases {
  for (const [block, lease] of doc.leases) if (!inForce(lease, now)) doc.leases.delete(block);
  return Object.fromEntries(doc.leases);
}

export function presenceOf(doc: LiveDocument, now: number): PresenceEntry[] {
  for (const [client, { at }] of doc.windows) if (now - at > GONE_AFTER_MS) doc.windows.delete(client);
  return [...doc.windows].map(([client, { at: _, ...entry }]) => ({ client, ...entry }));
}

/** Takes the windows of somebody who left out of the document. */
export function dropWindows(doc: LiveDocument, eid: number): void {
  for (const [client, window] of doc.windows) if (window.eid === eid) doc.windows.delete(client);
  for (const [block, lease] of doc.leases) if (lease.eid === eid) doc.leases.delete(block);
}
