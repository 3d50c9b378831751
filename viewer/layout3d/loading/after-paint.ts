/** Settles once what was just put on the page can be seen. A hidden page gets no frames, so nothing is waited for. */
export const afterPaint = (): Promise<void> =>
  new Promise((settle) => {
    if (document.hidden) settle();
    else requestAnimationFrame(() => setTimeout(settle));
  });
