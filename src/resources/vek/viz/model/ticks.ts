export interface Extent {
  min: number;
  max: number;
  /** No tick falls between two whole numbers. */
  isWhole: boolean;
}

/** The values at the grid lines of an axis: steps of 1, 2 or 5 times a power of ten. */
const ticks = {
  /** Bars start at zero. So do other marks, unless that would press them into a third of the axis. */
  extentOf(values: number[], needsZero: boolean): Extent {
    let min = Number.POSITIVE_INFINITY;
    let max = Number.NEGATIVE_INFINITY;
    let isWhole = true;
    for (const value of values) {
      min = Math.min(min, value);
      max = Math.max(max, value);
      isWhole &&= Number.isInteger(value);
    }
    const isFlat = !(max - min > Math.max(Math.abs(min), Math.abs(max)) * 1e-9);
    if (needsZero || isFlat || min < (max * 2) / 3) min = Math.min(min, 0);
    if (needsZero || isFlat || max > (min * 2) / 3) max = Math.max(max, 0);
    return { min, max: max > min ? max : 1, isWhole };
  },

  /** Exactly that many steps, as small as will cover the extent. */
  divide({ min, max, isWhole }: Extent, count: number): number[] {
    const step = findStep((max - min) / count, isWhole, (size) => above(max, size) + above(-min, size) <= count);
    // Steps to spare go to the side away from zero.
    return list(max <= 0 ? above(max, step) - count : -above(-min, step), step, count);
  },

  /** The ticks of one axis, or of two that share a grid and, if both reach it, their zero. */
  fit(extents: Extent[], mostSteps = 5): number[][] {
    const sharesZero = extents.length > 1 && extents.every(({ min, max }) => min <= 0 && max >= 0);
    const candidates: number[][][] = [];
    for (let count = Math.min(3, mostSteps); count <= mostSteps; count++) {
      if (!sharesZero) candidates.push(extents.map((extent) => ticks.divide(extent, count)));
      for (let below = 0; sharesZero && below <= count; below++) {
        if (extents.some(({ min, max }) => (below === 0 && min < 0) || (below === count && max > 0))) continue;
        candidates.push(extents.map((extent) => around(extent, below, count)));
      }
    }
    const filled = (axes: number[][]) =>
      axes.reduce(
        (sum, own, axis) => sum + (extents[axis].max - extents[axis].min) / (own[own.length - 1] - own[0]),
        0,
      );
    return candidates.reduce((best, axes) => (filled(axes) > filled(best) + 1e-9 ? axes : best));
  },
};

/** How many steps reach the value; the rounding error of a sum adds none. */
const above = (value: number, step: number) => Math.ceil(value / step - 1e-9);

function around({ min, max, isWhole }: Extent, below: number, count: number): number[] {
  const covers = (step: number) => above(-min, step) <= below && above(max, step) <= count - below;
  return list(-below, findStep((max - min) / count, isWhole, covers), count);
}

function findStep(least: number, isWhole: boolean, covers: (step: number) => boolean): number {
  const lowest = Math.max(Math.floor(Math.log10(least)), isWhole ? 0 : -300);
  for (let power = lowest; power < 308; power++) {
    const step = [1, 2, 5].map((factor) => Number(`${factor}e${power}`)).find(covers);
    if (step) return step;
  }
  return 1e307;
}

function list(first: number, step: number, count: number): number[] {
  return Array.from({ length: count + 1 }, (_, index) => Number(((first + index) * step).toPrecision(15)) + 0);
}

export default ticks;
