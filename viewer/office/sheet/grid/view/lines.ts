// The sizes of a sheet's rows or columns as running sums, in pixels at 100 %.

/** A file may claim any size. */
const LARGEST = 4000;

export const saneSize = (size: unknown, otherwise: number): number =>
  Number(size) >= 0 ? Math.min(Math.round(Number(size)), LARGEST) : otherwise;

export class Lines {
  private readonly starts: Float64Array;

  /** `adjust` is given every line's size, all `usual`, to change; 0 hides a line. */
  constructor(
    readonly count: number,
    usual: number,
    adjust?: (sizes: Float64Array) => void,
  ) {
    this.starts = new Float64Array(count + 1).fill(usual, 1);
    adjust?.(this.starts.subarray(1));
    for (let i = 1; i <= count; i++) this.starts[i] += this.starts[i - 1];
  }

  /** Where a line begins; for `count` and beyond, where the last one ends. */
  start(line: number): number {
    return this.starts[Math.max(0, Math.min(line, this.count))];
  }

  /** Of the lines `first` to `last` together. */
  size(first: number, last = first): number {
    return this.start(last + 1) - this.start(first);
  }

  /** The shown line at an offset; beyond either end, the nearest shown one. */
  at(offset: number): number {
    const inside = Math.max(0, Math.min(offset, this.starts[this.count] - 1e-3));
    let [low, high] = [0, this.count - 1];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (this.starts[middle] <= inside) low = middle;
      else high = middle - 1;
    }
    return this.size(low) > 0 ? low : 0;
  }

  /** The shown lines from `first` to `last`. A run of hidden ones is passed in one step. */
  shown(first: number, last: number): number[] {
    const lines: number[] = [];
    const end = this.start(last + 1);
    for (let line = Math.max(first, 0); this.start(line) < end; line++) {
      if (this.size(line) === 0) line = this.at(this.start(line));
      lines.push(line);
    }
    return lines;
  }
}
