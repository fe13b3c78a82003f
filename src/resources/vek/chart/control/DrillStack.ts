import Filter from "vek/ui/model/Filter";
import FilterOperator from "vek/ui/model/FilterOperator";
import log from "vek.util.log";

/** The dimensions' values of a selected point as the records hold them, and its measures. */
export type SelectedPoint = Record<string, unknown>;

export interface DrillState {
  dimensions: string[];
  measures: string[];
  filter?: Filter;
  /** What the selection left no choice about: dimensions with their one value, and the measures that it left out. */
  redundant?: { measureNames: Record<string, true>; [dimension: string]: unknown };
}

/** The levels of a chart, from the one that the app asked for to the one that is shown. */
export default class DrillStack {
  private states: DrillState[] = [{ dimensions: [], measures: [] }];

  get top(): DrillState {
    return this.states[this.states.length - 1];
  }

  reset(dimensions: string[], measures: string[]): void {
    this.states = [{ dimensions: [...new Set(dimensions)], measures: [...new Set(measures)] }];
  }

  /** Narrows the data to the selected points and adds the dimensions. False, and logged, if that cannot be. */
  down(names: string[], inResult: string[], selected: SelectedPoint[]): boolean {
    const { dimensions, measures, filter: before } = this.top;
    const isShown = names.some((name) => dimensions.includes(name) || inResult.includes(name));
    if (isShown || pathsIn(before).some((path) => names.includes(path))) {
      const state = isShown ? "drilled down" : "filtered";
      log.error(`Drill down not possible, because one of the given dimensions is already ${state}!`);
      log.warning(`Drill down not possible for ${names.join(", ")}. Already drilled down.`);
      return false;
    }

    const carriers = (name: string) => selected.filter((point) => Object.hasOwn(point, name));
    const settled = dimensions.filter((name) => distinct(carriers(name), [name]).length === 1);
    const leftOut = selected.length ? measures.filter((name) => !carriers(name).length) : [];
    const narrowed = filterFor(selected, dimensions);
    this.states.push({
      dimensions: [...dimensions.filter((name) => !settled.includes(name)), ...names],
      measures: measures.filter((name) => !leftOut.includes(name)),
      filter: narrowed && before ? new Filter([narrowed, before], true) : (narrowed ?? before),
      redundant: {
        ...Object.fromEntries(settled.map((name) => [name, carriers(name)[0][name]])),
        measureNames: Object.fromEntries(leftOut.map((name) => [name, true])),
      },
    });
    return true;
  }

  /** @returns The dimensions that went; nothing if there is no such level below the top. */
  up(index = this.states.length - 2): string[] | undefined {
    const [left, reached] = [this.top, this.states[index]];
    if (!reached || reached === left) return undefined;
    this.states.splice(this.states.indexOf(reached) + 1);
    return left.dimensions.filter((name) => !reached.dimensions.includes(name));
  }
}

function pathsIn(filter?: Filter): string[] {
  return filter?.aFilters?.flatMap(pathsIn) ?? (filter?.sPath ? [filter.sPath] : []);
}

/** One point for each combination of the dimensions' values. */
function distinct(points: SelectedPoint[], dimensions: string[]): SelectedPoint[] {
  return [...new Map(points.map((point) => [JSON.stringify(dimensions.map((name) => point[name])), point])).values()];
}

function filterFor(points: SelectedPoint[], dimensions: string[]): Filter | undefined {
  const alternatives = distinct(points, dimensions).flatMap((point) => {
    const known = dimensions.filter((name) => Object.hasOwn(point, name));
    const equalities = known.map((name) => new Filter(name, FilterOperator.EQ, point[name] ?? null));
    return known.length ? new Filter(equalities, true) : [];
  });
  return alternatives.length > 1 ? new Filter(alternatives, false) : alternatives[0];
}
