/** Where a datasheet was asked for: '' = the card's own button, else the entry's index in a customer's answer. */
type Place = string;

/** What the open card waits for or was refused; what the server told stays in `S`. Made anew for each card. */
export interface OpenCard {
  /** Why the part's information could not be read, '' while it may still come. */
  infoError: string;
  /** Datasheets that are looked for, and those that were not found: why, and whether another try may help. */
  sheets: Record<Place, 'looking' | { text: string; again: boolean }>;
}

export const freshCard = (): OpenCard => ({ infoError: '', sheets: {} });

/** The record of the card that is open now. */
export const open: { card: OpenCard } = { card: freshCard() };
