import type Filter from "../../Filter";
import type { MaybeContext } from "../../types";
import Helper from "./lib/_Helper";
import inheritance from "./lib/_inheritance";
import type ODataModel from "./ODataModel";

const COMPARISONS = ["EQ", "NE", "LT", "LE", "GT", "GE"];
const FUNCTIONS = ["Contains", "StartsWith", "EndsWith"];

/** The text of "$filter" for a list's filters and its own option. The literals' forms come from the metadata. */
export default async function requestFilter(
  { oModel: model, sPath }: { oModel: ODataModel; sPath: string },
  context: MaybeContext,
  applicationFilters: Filter[],
  controlFilters: Filter[],
  ownFilter?: string,
): Promise<string> {
  const listPath = model.resolve(sPath, context);
  await model.oMetaModel.fetchEntityContainer();

  /** Filters on one path are alternatives, unless a multi filter says "and". */
  function write(filters: Filter[], operator: string, operatorWithinPath = operator): string {
    const items = filters.flatMap((filter) => {
      if (filter.aFilters) return `(${write(filter.aFilters, filter.bAnd ? " and " : " or ") || !!filter.bAnd})`;
      const group = filters.filter((other) => !other.aFilters && other.sPath === filter.sPath);
      if (group[0] !== filter) return [];
      const text = group.map(compare).join(operatorWithinPath);
      return group.length > 1 ? `(${text})` : text;
    });
    return items.join(operator);
  }

  function compare({ oValue1, oValue2, sOperator, sPath = "" }: Filter): string {
    const operator: string = sOperator ?? "";
    const { property, metaContext, scope, heir } = model.oMetaModel._findProperty(Helper.buildPath(listPath, sPath));
    if (!property) throw new Error(`Type cannot be determined, no metadata for path: ${metaContext.getPath()}`);
    const path = inheritance.pathOf(decodeURIComponent(sPath), heir);
    const [first, second] = [oValue1, oValue2].map((value) => Helper.formatLiteral(value, property.$Type, scope));
    if (operator === "BT") return `${path} ge ${first} and ${path} le ${second}`;
    if (COMPARISONS.includes(operator)) return `${path} ${operator.toLowerCase()} ${first}`;
    if (FUNCTIONS.includes(operator)) return `${operator.toLowerCase()}(${path},${first})`;
    throw new Error(`Unsupported operator: ${operator}`);
  }

  const texts = [applicationFilters, controlFilters].map((filters) => write(filters, " and ", " or "));
  const parts = [...texts, ownFilter].filter(Boolean);
  return parts.length > 1 ? `(${parts.join(") and (")})` : (parts[0] ?? "");
}
