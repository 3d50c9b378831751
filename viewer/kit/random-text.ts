/** So many random letters and digits: for ids that two people never make alike. */
export const randomText = (length: number): string =>
  Array.from({ length }, () => Math.floor(Math.random() * 36).toString(36)).join('');
