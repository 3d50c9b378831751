/** The page in Arabic, by its English texts. */
export const AR: Record<string, string> = {};
