import type Filter from "../../Filter";
import type { MaybeContext, Values } from "../../types";
import type { DataBinding } from "./_bindingMembers";
import Helper from "./lib/_Helper";
import inheritance from "./lib/_inheritance";

const COMPARISONS = ["EQ", "NE", "LT", "LE", "GT", "GE"];
const FUNCTIONS = ["Contains", "StartsWith", "EndsWith"];

/** The text of "$filter" for a list's filters and its own option. The literals' forms come from the metadata. */
export default async function requestFilter(
  binding: DataBinding,
  context: MaybeContext,
  applicationFilters: Filter[],
  controlFilters: Filter[],
  ownFilter?: string,
): Promise<string> {
  const metaModel = binding.oModel.oMetaModel;

  /** Filters on one path are alternatives, unless a multi filter says "and". */
  async function listText(filters: Filter[], operator: string, operatorWithinPath: string): Promise<string> {
    const items = filters.flatMap((filter) => {
      if (filter.aFilters) return multiFilterText(filter.aFilters, filter.bAnd);
      const group = filters.filter((other) => !other.aFilters && other.sPath === filter.sPath);
      return group[0] === filter ? groupText(group, operatorWithinPath) : [];
    });
    return (await Promise.all(items)).join(operator);
  }

  async function multiFilterText(members: Filter[], and?: boolean): Promise<string> {
    const operator = and ? " and " : " or ";
    return `(${members.length ? await listText(members, operator, operator) : !!and})`;
  }

  async function groupText(group: Filter[], operator: string): Promise<string> {
    const listPath = binding.oModel.resolve(binding.sPath, context);
    const metaContext = metaModel.getMetaContext(Helper.buildPath(listPath, group[0].sPath));
    const { property, scope, heir } = await metaModel._fetchProperty(metaContext);
    if (!property) throw new Error(`Type cannot be determined, no metadata for path: ${metaContext.getPath()}`);
    const path = inheritance.pathOf(decodeURIComponent(group[0].sPath ?? ""), heir);
    const text = group.map((filter) => expression(filter, path, property.$Type, scope)).join(operator);
    return group.length > 1 ? `(${text})` : text;
  }

  const texts = await Promise.all([applicationFilters, controlFilters].map((list) => listText(list, " and ", " or ")));
  const parts = [...texts, ownFilter].filter(Boolean);
  return parts.length > 1 ? `(${parts.join(") and (")})` : (parts[0] ?? "");
}

function expression({ sOperator, oValue1, oValue2 }: Filter, path: string, type: string, scope: Values): string {
  const operator: string = sOperator ?? "";
  const first = Helper.formatLiteral(oValue1, type, scope);
  if (operator === "BT") return `${path} ge ${first} and ${path} le ${Helper.formatLiteral(oValue2, type, scope)}`;
  if (COMPARISONS.includes(operator)) return `${path} ${operator.toLowerCase()} ${first}`;
  if (FUNCTIONS.includes(operator)) return `${operator.toLowerCase()}(${path},${first})`;
  throw new Error(`Unsupported operator: ${operator}`);
}
