import type { Values } from "../../../types";

/** What a type says of itself alone. */
const OWN = ["$Abstract", "$BaseType", "$kind"];

/** A type has what its base type has: the key, the properties, and their annotations as far as it has none itself. */
const inheritance = {
  /** Gives each type of the metadata all that it inherits. */
  complete(scope: Values): void {
    const heirs = Object.keys(scope).filter((name) => scope[name]?.$BaseType);
    if (!heirs.length) return;
    const annotations: Values = scope.$Annotations ?? {};
    const targets = groupByType(Object.keys(annotations));
    const done = new Set<string>();
    const inherit = (name: string) => {
      const baseName: string = scope[name].$BaseType;
      // A type can be its own base by mistake.
      if (done.has(name) || !scope[baseName]) return;
      done.add(name);
      if (scope[baseName].$BaseType) inherit(baseName);
      const inherited = Object.entries(scope[baseName]).filter(([member]) => !OWN.includes(member));
      scope[name] = { ...Object.fromEntries(inherited), ...scope[name] };
      const places = new Set(targets.get(name));
      for (const target of targets.get(baseName) ?? []) {
        const place = name + target.slice(baseName.length);
        annotations[place] = { ...annotations[target], ...annotations[place] };
        places.add(place);
      }
      targets.set(name, [...places]);
    };
    heirs.forEach(inherit);
  },

  /** An entity can be of a type that extends its list's: the name of the first such type that has the property. */
  findHeirWith(scope: Values, typeName: string, property: string): string | undefined {
    const extendsIt = (name: string) => {
      const passed = new Set<string>();
      for (let at = name; at && !passed.has(at); at = scope[at]?.$BaseType) {
        if (at === typeName) return true;
        passed.add(at);
      }
      return false;
    };
    return Object.keys(scope).find((name) => scope[name]?.$BaseType && scope[name][property] && extendsIt(name));
  },

  /** Queries name such a type before its property. */
  pathOf: (path: string, heir?: string): string => (heir ? path.replace(/[^/]*$/, `${heir}/$&`) : path),
};

function groupByType(targets: string[]): Map<string, string[]> {
  const groups = new Map<string, string[]>();
  for (const target of targets) {
    const [type] = target.split("/");
    const group = groups.get(type);
    if (group) group.push(target);
    else groups.set(type, [target]);
  }
  return groups;
}

export default inheritance;
