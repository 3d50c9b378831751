// Imported first by the workers that draw: without fonts of their own they would draw texts wrongly. When they fail to
// start, the page draws instead.
if (!('fonts' in globalThis)) throw new Error('This web view has no fonts in workers');
