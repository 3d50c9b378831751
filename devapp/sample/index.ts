// The invented project behind every screen. It is described once, in panels/: drawings, wire lists, routes and 3D
// models are made from that description, so a change there shows everywhere.
export * from './description.ts';
export { drawingSet, type SetOptions } from './drawings/set.ts';
export { HOSTILE_RAN, hostile } from './hostile.ts';
export { type PanelItems, panelItems } from './items.ts';
export { withWireCount } from './many-wires.ts';
export { type ModelOptions, panelModel } from './model/panel.ts';
export { largeModel, withoutDoors, withoutPlinth } from './model/variants.ts';
export { POINTS, type SetPage, setPages, tagBoxes } from './pages.ts';
export { type Part, partsOf, type Source } from './parts.ts';
export { project } from './project.ts';
export { routeDocument } from './routes.ts';
export { type DrawnPath, type WiredPage, wiredPages } from './wire-list.ts';
