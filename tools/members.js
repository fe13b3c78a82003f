// A class may take members from other files by spreading them; of two with one name, the first would silently be lost.
import { parseSync, Visitor } from "rolldown/utils";

/** Throws when two files give a class the same member, unless the later one builds on the first by calling it. */
export function checkMembers(modules) {
  for (const module of modules.values()) {
    if (!module.source.includes(".extends(") || !/\.\.\.[\w.]+,\n/.test(module.source)) continue;
    /** @type {(call: any) => void} */
    const check = ({ callee, arguments: [, , members] }) => {
      if (callee.property?.name !== "extends" || !members) return;
      const givers = new Map();
      for (const { name, place } of membersOf({ module, node: members }, modules)) {
        const [first, second] = [givers.get(name) ?? place.module.file, place.module.file];
        const buildsOnFirst = new RegExp(`(?<!prototype)\\.${name}\\.call\\(`).test(place.module.source);
        if (first !== second && !buildsOnFirst)
          throw new Error(`${first} and ${second} both give ${module.name} the member '${name}'`);
        givers.set(name, second);
      }
    };
    new Visitor({ CallExpression: check }).visit(programOf(module));
  }
}

/** The members of the record that an expression stands for, as far as the source tells. A place is a node in a module. */
function membersOf(place, modules) {
  const { module, node } = resolve(place, modules) ?? {};
  return (node?.properties ?? []).flatMap(({ type, argument, key, computed, value }) => {
    if (type === "SpreadElement") return membersOf({ module, node: argument }, modules);
    return computed ? [] : { name: key.name ?? key.value, place: { module, node: value } };
  });
}

/** Follows names, imports and casts to the expression behind them. */
function resolve({ module, node }, modules) {
  if (node?.type.startsWith("TS")) return resolve({ module, node: node.expression }, modules);
  if (node?.type === "MemberExpression") {
    const member = membersOf({ module, node: node.object }, modules).findLast(
      ({ name }) => name === node.property.name,
    );
    return member && resolve(member.place, modules);
  }
  if (node?.type !== "Identifier") return { module, node };
  const imported = modules.get(module.imports.find(({ local }) => local === node.name)?.target);
  const { body } = programOf(imported ?? module);
  const declared = imported
    ? body.find(({ type }) => type === "ExportDefaultDeclaration")?.declaration
    : body.flatMap(({ declarations = [] }) => declarations).find(({ id }) => id.name === node.name)?.init;
  return resolve({ module: imported ?? module, node: declared }, modules);
}

function programOf(module) {
  module.program ??= parseSync(module.file, module.source).program;
  return module.program;
}
