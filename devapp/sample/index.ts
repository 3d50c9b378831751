export * from './description.ts';
export { drawingSet, type SetOptions } from './drawings/set.ts';
export { type Part, partsOf, type Source } from './parts.ts';
export { project } from './project.ts';
