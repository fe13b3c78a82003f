// Within a collection's filter, order or grouping, names are read from the collection's items on.
import parserTokens from "../lib/parserTokens";
import expressionTypes from "../services/expressionTypes";
import type ModelManager from "../services/ModelManager";
import navigation from "./navigation";
import type { NavigationObject } from "./types";

const context = {
  /** The innermost collection being read, if its items are data objects of the vocabulary. */
  of({ contextQueue }: ModelManager): NavigationObject | undefined {
    const last = contextQueue.at(-1);
    return last?.root.isAlias || last?.root.isParameter ? undefined : last;
  },

  /** The data object of its items. */
  objectOf: ({ root, associations }: NavigationObject): string | null => associations.path.at(-1)?.object ?? root.name,

  /** The path to its items. */
  pathOf: ({ navigation, attribute }: NavigationObject): string =>
    attribute.isValid ? navigation.replace(/\.[^.]*$/, "") : navigation,

  /** Resolves a name that is a part of the items. */
  resolvePart: (name: string, collection: NavigationObject, manager: ModelManager): NavigationObject =>
    expressionTypes.getNavigationObjectFromPath(`${context.pathOf(collection)}.${name}`, name, manager),

  /** Whether a path that leads to many values from outside still does so from an item. */
  isManyFrom(path: string, { root, associations }: NavigationObject, manager: ModelManager): boolean {
    const [first, ...parts] = path.split(".");
    if (first !== root.name) return true;
    let object: string | undefined = first;
    for (const { name, object: target } of associations.path) {
      if (parts[0] !== name) break;
      parts.shift();
      object = target;
    }
    const { vocaRTServ, vocabulary } = manager;
    return navigation.validateNavigationDetails([object, ...parts].join("."), vocaRTServ, vocabulary, []).isCollection;
  },

  /** The type that a name or a path has in the innermost collection. */
  updateTokenType({ type, expression }: { type: number; expression?: string | null }, manager: ModelManager): number {
    const collection = context.of(manager);
    if (!collection || !expression) return type;
    if (type === parserTokens.lib.NAVIGATION) {
      const found = expressionTypes.getNavigationObjectType(context.resolvePart(expression, collection, manager));
      return expressionTypes.getSingleTokenType(found ?? type);
    }
    const isOne = expressionTypes.isCollection(type) && !context.isManyFrom(expression, collection, manager);
    return isOne ? expressionTypes.getSingleTokenType(type) : type;
  },
};

export default context;
