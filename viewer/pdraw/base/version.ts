// The version of the drawing engine, which its PDF files name as their producer.
export const VERSION = '1.0';
