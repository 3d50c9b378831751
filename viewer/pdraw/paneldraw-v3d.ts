// The script of the V3D-style layout engine: publishes it as VaroPanelDraw.v3d.
import { v3d } from './v3d/engine.ts';

const PD = window.VaroPanelDraw;
if (!PD?.profiles || !PD._int) throw new Error('paneldraw-v3d needs paneldraw loaded first');

PD.v3d = v3d;
