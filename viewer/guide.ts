// The script that gives a screen its feature guides.
import { readConfiguration } from './bridge/configuration.ts';
import { createRunner, type VaroGuide } from './guide/runner.ts';
import './guide/guide.css';

declare global {
  interface Window {
    VaroGuide: VaroGuide;
  }
}

const { guide, configure } = createRunner();
window.VaroGuide = guide;

const deliver = window.__varoInit;
if (typeof deliver === 'function') {
  window.__varoInit = (delivered) => {
    const config = readConfiguration(delivered);
    deliver(config);
    configure(config);
  };
}
