/** The user prefers reduced motion; read once, when the page loads. Flights then land at once and nothing flashes. */
export const REDUCED = window.matchMedia('(prefers-reduced-motion: reduce)').matches;
