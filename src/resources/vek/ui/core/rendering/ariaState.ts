/*
 * Builds the role and ARIA entries of one element as a record with unprefixed names. What follows
 * from its properties and associations comes first, then the given entries replace or extend it,
 * then the parent may change the record. Ids marked "toOthers" wait until after that, because only
 * then is it settled whether there are others.
 */
import type Element from "../Element";
import LabelEnablement from "../LabelEnablement";

type Plain = string | number | boolean | null | undefined;

/**
 * By ARIA name without its prefix. Null takes an entry away; `append` adds ids to the element's own. "toOthers" does only if
 * there are some: labels would take the place of the text by which a button names itself.
 */
export type AriaState = Record<string, Plain | { value: Plain; append?: boolean | "toOthers" }>;

type Getters = Record<string, () => unknown>;

/**
 * Compares strictly, and an element without such a property never matches, not even for false.
 */
const hasValue = (name: string, value: boolean) => (element: Element) => {
  const property = element.getMetadata().getProperty(name);
  return property !== undefined && (element as unknown as Getters)[property._sGetter]() === value;
};

const FLAGS: [name: string, applies: (element: Element) => boolean][] = [
  ["readonly", hasValue("editable", false)],
  ["disabled", hasValue("enabled", false)],
  ["hidden", hasValue("visible", false)],
  ["required", (element) => LabelEnablement.isRequired(element)],
  ["selected", hasValue("selected", true)],
  ["checked", hasValue("checked", true)],
];

/** What follows from the element, changed by the given entries and then by the element's parent. */
export default function ariaState(element?: Element | null, given?: AriaState | null): Record<string, unknown> {
  const state = element ? derive(element) : {};
  for (const name in given) {
    const entry = given[name];
    const isRecord = typeof entry === "object" && entry !== null;
    const value = isRecord ? entry.value : entry;
    if (isRecord && entry.append === "toOthers") continue;
    // Undefined leaves the derived entry alone, while null goes on to overwrite it, and the writer
    // then omits the attribute.
    if (value !== null && !["string", "number", "boolean"].includes(typeof value)) continue;
    // With "a" derived for labelledby, an appended "b" gives "a b"; under names other than these
    // two it replaces.
    const appends = isRecord && entry.append && (name === "describedby" || name === "labelledby");
    state[name] = appends ? [state[name], value].filter(Boolean).join(" ") : value;
  }
  // The result of the call is ignored, so a parent has to change this very record.
  if (element) (element.getParent() as Element | null)?.enhanceAccessibilityState?.(element, state);
  for (const name in given) {
    const entry = given[name];
    if (typeof entry === "object" && entry?.append === "toOthers" && state[name]) state[name] += ` ${entry.value}`;
  }
  return state;
}

function derive(element: Element): Record<string, unknown> {
  const state: Record<string, unknown> = {};
  for (const [name, applies] of FLAGS) if (applies(element)) state[name] = "true";
  const describing = associatedIds(element, "ariaDescribedBy");
  if (describing?.length) state.describedby = describing.join(" ");
  const labelling = associatedIds(element, "ariaLabelledBy");
  if (!labelling) return state;
  // An id in both lists is written once: labels x and y with an association to y give "x y".
  const labels = LabelEnablement.getReferencingLabels(element).filter((id) => !labelling.includes(id));
  if (labels.length + labelling.length > 0) state.labelledby = [...labels, ...labelling].join(" ");
  return state;
}

function associatedIds(element: Element, name: string): string[] | undefined {
  const association = element.getMetadata().getAssociation(name);
  // Undefined means there is no such multiple association, and then labels aren't looked up
  // either; an empty list still lets them count.
  return association?.multiple ? ((element as unknown as Getters)[association._sGetter]() as string[]) : undefined;
}
