// Imported first by the worker that draws: without fonts of its own it would draw texts wrongly. When it fails to start,
// the library draws on the page instead.
if (!('fonts' in globalThis)) throw new Error('This web view has no fonts in workers');
