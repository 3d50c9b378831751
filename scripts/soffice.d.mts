// The types of soffice.mjs, as far as the stand-in uses it.
export function findSoffice(): string;
