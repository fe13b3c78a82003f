import type { Values } from "../../../types";

/** A type has what its base type has: the key, the properties, and their annotations as far as it has none itself. */
const inheritance = {
  /** Gives each type of the metadata all that it inherits. */
  complete(scope: Values): void {
    const annotations: Values = scope.$Annotations ?? {};
    const targets = Object.keys(annotations);
    const done = new Set<string>();
    const inherit = (name: string) => {
      const baseName: string | undefined = scope[name]?.$BaseType;
      // A type can be its own base by mistake.
      if (!baseName || !scope[baseName] || done.has(name)) return;
      done.add(name);
      inherit(baseName);
      const { $Abstract: _, ...inherited } = scope[baseName];
      scope[name] = { ...inherited, ...scope[name] };
      for (const target of targets.filter((one) => one === baseName || one.startsWith(`${baseName}/`))) {
        const place = name + target.slice(baseName.length);
        if (!annotations[place]) targets.push(place);
        annotations[place] = { ...annotations[target], ...annotations[place] };
      }
    };
    Object.keys(scope).forEach(inherit);
  },

  /** An entity can be of a type that extends its list's: the name of the first such type that has the property. */
  findHeirWith(scope: Values, typeName: string, property: string): string | undefined {
    const extendsIt = (name: string, passed: string[] = []): boolean =>
      name === typeName ||
      (!!scope[name]?.$BaseType && !passed.includes(name) && extendsIt(scope[name].$BaseType, [...passed, name]));
    return Object.keys(scope).find((name) => scope[name]?.$BaseType && scope[name][property] && extendsIt(name));
  },

  /** Queries name such a type before its property. */
  pathOf: (path: string, heir?: string): string => (heir ? path.replace(/[^/]*$/, `${heir}/$&`) : path),
};

export default inheritance;
