import type { Named } from "../../metadata/schema";

/** What the entries of `select` and `expand` ask of one entity, and of those below it. */
const selectAndExpand = {
  _splitEntries: (text?: string): string[] => text?.match(/[^,\s]+/g) ?? [],

  _filterOwnSelect(select: string[], properties: Named[] = []): string[] {
    const names = properties.map(({ name }) => name);
    return !select.length || select.includes("*") ? names : names.filter((name) => select.includes(name));
  },

  /** A navigation property that is not selected does not come, even if it is expanded. */
  _filterOwnExpand(expand: string[], select: string[]): string[] {
    const selected = select.map(firstStep);
    return [...new Set(expand.map(firstStep))].filter((name) => !select.length || selected.includes(name));
  },

  _filterSelectByNavProp: (select: string[], name: string): string[] =>
    entriesBelow(select, name).concat(select.includes(name) ? "*" : []),

  _filterExpandByNavProp: entriesBelow,
};

const firstStep = (entry: string) => entry.split("/")[0];

function entriesBelow(entries: string[], name: string): string[] {
  return entries.filter((entry) => entry.startsWith(`${name}/`)).map((entry) => entry.slice(name.length + 1));
}

export default selectAndExpand;
