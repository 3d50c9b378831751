const MB = 2 ** 20;

/** A file's size for people: "3.4 MB", "870 KB". */
export const fileSize = (bytes: number): string =>
  bytes >= MB ? `${Math.round((bytes * 10) / MB) / 10} MB` : `${Math.max(1, Math.round(bytes / 1024))} KB`;
