// The script of the phone layer, which the host attaches to the drawing window.
import { attach, closeMore } from './host/phone.ts';

const PdPhone = { attach, back: closeMore };

declare global {
  interface Window {
    PdPhone?: typeof PdPhone;
  }
}

window.PdPhone = PdPhone;
