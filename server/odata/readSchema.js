/**
 * What a store must know of a `$metadata` document: its entity sets by name, each
 * `{ name, type, keys, properties, links }`. A property is `{ name, type, scale, attributes }`. A link is
 * `{ set, isMany, pairs }`, where the pairs of own and foreign property come from the referential constraint.
 */
export function readSchema(xml) {
  const root = readXml(xml);
  const named = (tag, name) => all(root, tag).find(({ attributes }) => attributes.Name === name.split(".").at(-1));
  const namespace = all(root, "Schema")[0].attributes.Namespace;
  const entitySets = all(root, "EntitySet").map(({ attributes }) => attributes);

  /** A type's own parts, after those that it inherits. */
  const partsOf = (type, tag) => {
    const base = type.attributes.BaseType;
    return [...(base ? partsOf(named("EntityType", base), tag) : []), ...all(type, tag)];
  };

  function readLink({ Relationship, FromRole, ToRole }) {
    const association = named("Association", Relationship);
    const inRole = (nodes, role) => nodes.find(({ attributes }) => attributes.Role === role);
    const end = inRole(all(association, "End"), ToRole).attributes;
    const sides = all(association, "ReferentialConstraint")[0]?.children ?? [];
    const [own, foreign] = [FromRole, ToRole].map((role) => namesOf(inRole(sides, role)?.children ?? []));
    const target = entitySets.find(
      ({ EntityType }) => named("EntityType", EntityType) === named("EntityType", end.Type),
    );
    return { set: target.Name, isMany: end.Multiplicity === "*", pairs: own.map((name, i) => [name, foreign[i]]) };
  }

  function readSet({ Name, EntityType }) {
    const type = named("EntityType", EntityType);
    const byName = (tag, read) =>
      new Map(partsOf(type, tag).map(({ attributes }) => [attributes.Name, read(attributes)]));
    return {
      name: Name,
      type: `${namespace}.${type.attributes.Name}`,
      keys: namesOf(partsOf(type, "PropertyRef")),
      properties: byName("Property", readProperty),
      links: byName("NavigationProperty", readLink),
    };
  }

  return new Map(entitySets.map((attributes) => [attributes.Name, readSet(attributes)]));
}

/** By which HTTP method each function import is called. */
export function readMethods(xml) {
  const functions = all(readXml(xml), "FunctionImport").map(({ attributes }) => attributes);
  return new Map(functions.map((attributes) => [attributes.Name, attributes["m:HttpMethod"]]));
}

function readProperty(attributes) {
  const { Name, Type, Scale } = attributes;
  return { name: Name, type: Type, scale: Scale === undefined ? undefined : Number(Scale), attributes };
}

const namesOf = (nodes) => nodes.map(({ attributes }) => attributes.Name);
const all = (node, tag) => node.children.flatMap((child) => (child.tag === tag ? child : all(child, tag)));

/** Elements and attributes; enough for the documents that lie beside this file. */
function readXml(xml) {
  const open = [{ children: [] }];
  const tags = xml.replace(/<!--.*?-->/gs, "").matchAll(/<(\/?)([\w:]+)((?:"[^"]*"|[^">])*?)(\/?)>/g);
  for (const [, closes, tag, text, isEmpty] of tags) {
    if (closes) {
      open.pop();
      continue;
    }
    const pairs = [...text.matchAll(/([\w:-]+)="([^"]*)"/g)].map(([, name, value]) => [name, value]);
    const node = { tag, attributes: Object.fromEntries(pairs), children: [] };
    open.at(-1).children.push(node);
    if (!isEmpty) open.push(node);
  }
  return open[0];
}
