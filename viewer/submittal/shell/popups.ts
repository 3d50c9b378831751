// What opens over the bars, and the top bar itself.
import { paintSide } from './screen.ts';
import { bars } from './state.ts';

function show(change: Partial<typeof bars>): void {
  if (Object.entries(change).every(([name, value]) => bars[name as keyof typeof bars] === value)) return;
  Object.assign(bars, change);
  paintSide();
}

/** Opens or closes the overflow menu. */
export const openMenu = (): void => show({ menu: !bars.menu, colour: false });
export const closeMenu = (): void => show({ menu: false });

/** Opens or closes the colour pop-up. */
export const openColor = (): void => show({ colour: !bars.colour, menu: false });
export const closeColor = (): void => show({ colour: false });

/** Every press on the drawing closes what is open over the bars. */
export const closePopups = (): void => show({ menu: false, colour: false });

/** Shows or hides the top bar; the pill stands for a hidden one. */
export function setTop(on: boolean): void {
  show({ top: on, menu: false });
}
