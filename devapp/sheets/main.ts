// The sheets of every sample panel on one page, to look at. The address can ask: `engine=current`, `seed=7` for the
// random panels from that seed on, `sample=hostile`. A click opens a sheet alone, to zoom or to print.
import { bytesToB64 } from '../../viewer/kit/base64.ts';
import { html, render } from '../../viewer/kit/markup.ts';
import type { PanelRecord } from '../../viewer/pdraw/base/record.ts';
import { renderSVG } from '../../viewer/pdraw/output/svg.ts';
import { hostile } from '../sample/hostile.ts';
import { samplePanels } from '../sample/offer/panels.ts';
import { randomPanel } from '../sample/offer/random-panel.ts';
import { drawPanel, sheetsOf } from '../testing/drawing.ts';

/**
 * Also the step of the link to random panels, so that one page of seeds follows the other without
 * overlap.
 */
const RANDOM_PANELS = 20;

// An SVG that is shown as a picture loads nothing by itself.
const logoFile = await (await fetch('/viewer/pdraw/varo-logo-drawing.jpg')).arrayBuffer();
/**
 * Fetched once before anything is drawn, then written into the sheets as a data address.
 */
const logo = `data:image/jpeg;base64,${bytesToB64(new Uint8Array(logoFile))}`;

const query = new URLSearchParams(location.search);
/**
 * Any value other than current, also a misspelt one, gives the new engine.
 */
const engine = query.get('engine') === 'current' ? 'current' : 'new';

function shownPanels(): { shows: string; record: PanelRecord }[] {
  // Only the presence of a seed counts, so seed=0 shows random panels too. With seed=7 the seeds
  // run from 7 to 26.
  if (!query.has('seed')) return samplePanels;
  return Array.from({ length: RANDOM_PANELS }, (_, i) => {
    const record = randomPanel(Number(query.get('seed')) + i);
    return { shows: `${record.panel?.type} ${record.panel?.form}`, record };
  });
}

function panelSection(shows: string, record: PanelRecord) {
  const drawn = drawPanel(record, { engine });
  const { auto } = drawn;
  const pictures = sheetsOf(drawn, logo).map((sheet) => {
    // The same address serves the picture and the link, so it has to stay valid after the picture
    // has loaded.
    const address = URL.createObjectURL(new Blob([renderSVG(sheet)], { type: 'image/svg+xml' }));
    return html`<a href=${address} target="_blank"><img src=${address} alt=${sheet.title ?? ''} loading="lazy"></a>`;
  });
  // The 3D family heads the notes where there is one, otherwise the profile and mode.
  return html`<section>
    <h2>${record.panel?.name}</h2>
    <p>${shows} · ${auto.v3d?.family ?? `${auto.profile} ${auto.mode ?? ''}`}</p>
    <ul class="small">
      ${auto.notes.map(({ en }) => html`<li>${en}</li>`)}
      ${auto.notDrawn.length ? html`<li>Not drawn: ${auto.notDrawn.map(({ tag, why }) => `${tag} (${why})`).join(', ')}</li>` : ''}
    </ul>
    <div class="sheets">${pictures}</div>
  </section>`;
}

/**
 * Applied just before drawing, so it works on random panels as well as on samples, while the text
 * about what a panel shows still comes from the unchanged record.
 */
const inSample = (record: PanelRecord) => (query.get('sample') === 'hostile' ? hostile(record) : record);

// Without a seed the link starts at -20 + 20 = 0; from seed=7 it leads to 27.
render(
  html`<h1>The sheets of the sample panels</h1>
    <nav class="wrap">
      <a class="key" href="?engine=new">New engine</a>
      <a class="key" href="?engine=current">Current engine</a>
      <a class="key" href="?engine=${engine}&seed=${Number(query.get('seed') ?? -RANDOM_PANELS) + RANDOM_PANELS}">Random panels</a>
    </nav>
    ${shownPanels().map(({ shows, record }) => panelSection(shows, inSample(record)))}`,
  document.body,
);
