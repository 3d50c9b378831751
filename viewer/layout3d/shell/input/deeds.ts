/** What the buttons of one part of the page do, by their `data-act`. */
export type Deeds = Readonly<Record<string, (button: HTMLElement) => void>>;
