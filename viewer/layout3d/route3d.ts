// The script that publishes the wire-route view.
import './route/route.css';
import { guard, outside } from './route/fit.ts';
import { open } from './route/mode.ts';
import { tube } from './route/tube.ts';
import { isDoor } from './route/wire.ts';

window.VaroRoute3d = { open, guard, outside, tube, isDoor };
